#pragma once

#include "engine/scene/AuthoredEvent.h"
#include "game/combat/hazards/IFireExposureReceiver.h"
#include "game/combat/hazards/ProjectileHazardSettings.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/ledger/CombatActionContext.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"

namespace KV
{

class ProjectileHazardSystem;
class ProjectileMineDeployment;

/// A mine or a sticky charge on the battlefield. It is armed after some time, burns a short fuse when a vehicle comes
/// near, and goes off at once when it is shot, set on fire, or loses what it sticks to.
class PersistentProjectileHazard : public Component, public IProjectileImpactReceiver, public IFireExposureReceiver
{
public:
    /// Who has left it, and what it carries.
    struct Charge
    {
        ProjectileHazardSettings Settings; // a copy: later changes don't count
        ProjectileDamageAllocation::Pointer Damage;
        CombatActor Owner;
        CombatActionId ActionId, SourceActionId; // that placed it; the shot to which all of it goes back
    };

    void Initialize(ProjectileHazardSystem& system, Charge charge);

    /// From now on it rides along, and goes off when it has been carried that far. The normal is that of the surface.
    /// Its body has to exclude the layers of all that may carry it, or pushes that away.
    void StickTo(Collider& support, Vec3 normal, float movementThreshold);

    /// In each fixed step.
    void Tick(float deltaTime, bool isCombatActive);

    const Charge& Load() const { return charge; }

    Vec3 Position() const;

    /// The entity that it sticks to, also by way of another charge.
    const Ref<GameEntityScope>& Host() const { return host; }

    /// Null for what sticks.
    ProjectileMineDeployment* Deployment() const;

    bool IsResolved() const { return isResolved; }

    /// It has gone off, or is being taken away: nothing sets it off any more.
    void Resolve();

    void ReceiveProjectileImpact(const ProjectileImpactContext& impact) override;

    bool ReactsToFire() const override { return !isResolved && IsSettled(); }

    void OnFireExposure(const CombatActionContext& action) override;

private:
    bool IsSettled() const;

    bool IsArmed() const { return armingTime <= 0 && IsSettled(); }

    bool HoldsOn() const;
    void FollowSupport();
    void FastenToCell(Collider& support, Vec3 normal);
    void Detonate();

    AuthoredEvent onTriggered; // before the fuse has burned down

    Ref<ProjectileHazardSystem> system;
    Charge charge;
    Ref<Collider> support;
    Ref<GameEntityScope> host;
    Pose place; // on the support
    Vec3 start; // where it was placed
    Subscription hostLife, fastening;
    float movementThreshold = 0;
    float armingTime = 0, fuseTime = 0;
    std::int64_t placementFrame = 0;
    bool isSticky = false, isTriggered = false, isResolved = false;

    BOOST_DESCRIBE_CLASS(PersistentProjectileHazard, (Component), (), (), (onTriggered))
};

} // namespace KV
