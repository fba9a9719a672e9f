#pragma once

#include "engine/inject/Roles.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/common/CancellationScope.h"
#include "voxels/DestructibleVoxels.h"

#include <unordered_map>

namespace KV
{

class CombatDamageBatch;
class ExplosiveObject;

/// The one way from combat to the voxels: it keeps the action open until the cells are gone, and books them.
class CombatVoxelDamageExecutor : public Living, public IDisposable
{
public:
    explicit CombatVoxelDamageExecutor(CombatDamageBatch& damageBatch) : damageBatch(damageBatch) {}

    /// Never fails: what doesn't work out removes nothing.
    Task<Cindrel::VoxelDamageReport> DamageAsync(Ref<Cindrel::DestructibleVoxels> target,
                                                 Cindrel::VoxelDamageRequest request, CombatActionContext action = {},
                                                 Token token = {});

    void Dispose() override { lifetime.Cancel(); }

private:
    struct Target
    {
        explicit Target(const Cindrel::DestructibleVoxels& voxels);

        int InstanceId;
        int FallsWith; // its structure, or itself
        CombatVoxelTargetType Type;
        float VoxelVolume;
        Ref<GameEntityScope> Entity;
        Ref<ExplosiveObject> Explosive;
    };

    void Record(const Target& target, const Cindrel::VoxelDamageReport& report, const CombatActionContext& action);

    CombatDamageBatch& damageBatch;
    std::unordered_map<int, std::int64_t>
        lastBatches; // of each structure; all reports of a batch tell of the same fall
    CancellationScope lifetime;
};

} // namespace KV
