#pragma once

#include "engine/async/Cancellation.h"
#include "engine/physics/Collider.h"
#include "engine/scene/LayerMask.h"
#include "game/combat/impacts/ImpactDamage.h"
#include "game/combat/impacts/ProjectileDamageConfig.h"
#include "game/combat/ledger/CombatActionContext.h"

namespace KV
{

class CombatDamageBatch;
class CombatVoxelDamageExecutor;

/// Something goes off.
struct ImpactRequest
{
    Vec3 Point, Normal, Direction; // of travel
    Ref<Collider> DirectHitCollider;
    Ref<GameEntityScope> Owner; // who has caused it
    LayerMask HitMask;
    const ProjectileDamageConfig& Settings;
    ImpactDamage Damage;
    ImpactDamagePolicy Policy;
    CombatActionContext Action;
    bool UseRadialForce = false; // pushes away from the point
    bool PlayDamageHaptic = true;
};

/// Something scratches what it touches, and moves on.
struct DirectImpactRequest
{
    Vec3 Point, Normal;
    Ref<Collider> Collider;
    Ref<GameEntityScope> Owner; // nothing of his is harmed
    ImpactDamage Damage;
    CombatActionContext Action;
    Cindrel::VoxelDamageRequest Voxels;
};

struct ImpactExecution
{
    std::vector<Ref<GameEntityScope>> AffectedEntities; // perhaps without a loss of health
    Task<> Completion;                                  // all cells are gone
};

/// What a blast near a hazard tells it.
struct ProjectileImpactContext
{
    Vec3 Point;
    bool IsDirectHit = false;
    CombatActionContext ActionContext;
};

/// Lies on the battlefield and may go off when something else does.
class IProjectileImpactReceiver
{
public:
    virtual ~IProjectileImpactReceiver() = default;
    virtual void ReceiveProjectileImpact(const ProjectileImpactContext& impact) = 0;
};

/// Does all the harm of a battle: takes health from those whom an impact reaches, pushes them, wakes the hazards around
/// and digs the craters. The battle may be decided, and the level gone, when a call returns.
class ImpactEffectExecutor : public Living
{
public:
    ImpactEffectExecutor(CombatVoxelDamageExecutor& voxelDamage, CombatDamageBatch& damageBatch)
        : voxelDamage(voxelDamage), damageBatch(damageBatch)
    {}

    /// Whatever goes wrong comes with the completion.
    ImpactExecution Execute(const ImpactRequest& request);

    /// Holes that can't be made are logged.
    ImpactExecution ExecuteDirectContact(const DirectImpactRequest& request, const Token& token);

private:
    CombatVoxelDamageExecutor& voxelDamage;
    CombatDamageBatch& damageBatch;
};

} // namespace KV
