#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/inject/Roles.h"
#include "engine/scene/LayerMask.h"
#include "engine/scene/Transform.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/IEntityDestruction.h"
#include "game/combat/ledger/CombatActionContext.h"
#include "game/common/CancellationScope.h"
#include "game/common/pooling/PoolableParticles.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/attachments/VoxelsAttachment.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

namespace KV
{

class CombatVoxelDamageExecutor;

/// Shows how an entity dies, once in each of its lives: after a moment a blast tears cells out of it and out of what
/// stands around, and then it burns for a while. A recovery puts it together again.
class EntityDestructionSystem : public Component,
                                public IEntityDestructionPresentation,
                                public IEntityDestructionRecovery,
                                public IInitializable,
                                public IDisposable
{
public:
    void Construct(EntityHealth& health, EntityDamageSystem& damage, CombatVoxelDamageExecutor& voxelDamage);

    Task<> WaitForCompletionAsync(Token token) override;

    /// InvalidOperationError for an entity that wasn't destroyed, or that recovers already.
    Task<> RecoverAsync(Token token) override;

    void Initialize() override;
    void Dispose() override;

protected:
    /// At once, before the blast.
    virtual void OnDestructionStarted() {}

    /// The action to which the blast's cells belong, made from that which killed.
    virtual CombatActionContext CreateDestructionContext(const CombatActionContext&) const { return {}; }

    /// Where the blast goes.
    virtual Vec3 GetExplosionNormal() const { return GetTransform().Up(); }

    virtual void PlayExplosion(Vec3 point);

    virtual void OnRecoveryStarted() {}

    virtual void OnRecoveryCompleted() {}

    virtual void OnDisposed() {}

private:
    struct Attachment
    {
        Ref<Cindrel::VoxelsAttachment> Part;
        bool WasActive;
    };

    void StartDestruction();
    Task<> PlayDeathAsync(CombatActionContext action, Token token);
    Task<> ExplodeAsync(CombatActionContext action, Token token);
    std::vector<Ref<Cindrel::DestructibleVoxels>> FindTargets(Vec3 point) const;
    Cindrel::VoxelDamageRequest CreateRequest(Vec3 target, Vec3 point, Vec3 normal) const;
    Task<> RebuildAsync(Token token);

    float explosionDelay = 1; // seconds
    float voxelDamageRadius = 4;
    Color voxelDamageColor{0, 0, 0, 1}; // of what remains around the hole
    float voxelDamageColorFillDistance = 0.5f;
    float voxelDestructionForce = 1;
    std::shared_ptr<Cindrel::VoxelDestructionEffectDefinition> voxelDestructionEffect;
    std::shared_ptr<Cindrel::VoxelScatterProfileDefinition> voxelScatterProfile;
    LayerMask environmentOverlapMask = LayerMask::All(); // what the blast reaches besides the entity
    Ref<Transform> explosionPoint;
    std::shared_ptr<PoolableParticles> explosionParticles; // a template
    float postExplosionPresentationDuration = 3;           // seconds of the player's time

    EntityHealth* health = nullptr;
    EntityDamageSystem* damage = nullptr;
    CombatVoxelDamageExecutor* voxelDamage = nullptr;

    std::vector<Ref<Cindrel::DestructibleVoxels>> ownVoxels;
    std::vector<Attachment> attachments;
    std::vector<Ref<EntityDamageZone>> zones;
    Subscription life;
    Task<> death; // while it is dead
    bool isDestroyed = false, isRecovering = false;
    CancellationScope lifetime;

    BOOST_DESCRIBE_CLASS(EntityDestructionSystem, (Component), (), (),
                         (explosionDelay, voxelDamageRadius, voxelDamageColor, voxelDamageColorFillDistance,
                          voxelDestructionForce, voxelDestructionEffect, voxelScatterProfile, environmentOverlapMask,
                          explosionPoint, explosionParticles, postExplosionPresentationDuration))
};

} // namespace KV
