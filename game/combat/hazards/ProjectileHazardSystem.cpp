/*
 * Keeps the charges that lie on the battlefield and carries out their blasts. Both ways of
 * deploying go through Place, which creates a charge, gives it its load and lists it. FixedTick
 * then drives the charges, and they call Detonate when their time has come. Detonate queues them
 * and works the queue off in one damage batch, so a chain reaction runs as a loop and not as
 * nested calls. Remove takes a charge off the list and destroys it. Nothing goes off unless
 * SetCombatActive has turned combat on.
 */
#include "game/combat/hazards/ProjectileHazardSystem.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/ScopeComponent.h"
#include "game/combat/hazards/ProjectileMineDeployment.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/common/pooling/PoolingSystem.h"

#include <algorithm>

namespace KV
{

ProjectileHazardSystem::ProjectileHazardSystem(Scope& level, CombatActionTracker& actions,
                                               ImpactEffectExecutor& impacts, const ShootingConfig& shooting,
                                               CombatDamageBatch& damageBatch)
    : level(level), actions(actions), impacts(impacts), shooting(shooting), damageBatch(damageBatch), targets(shooting)
{}

// ---- Placing

PersistentProjectileHazard& ProjectileHazardSystem::Place(const ProjectileHazardSettings& settings,
                                                          const ProjectileActivationContext& activation,
                                                          const Pose& pose)
{
    const CombatActionContext& action = activation.ActionContext;
    // The blast is credited to the shot at the root: action 7 with source 3 gives 3, while action
    // 7 without a valid source gives 7 itself.
    const CombatActionId source = action.SourceActionId();
    PersistentProjectileHazard& hazard = *Instantiate(
        settings.Prefab.Load(), {.Position = pose.Position, .Rotation = pose.Rotation, .In = SceneOf(level)});
    hazard.Initialize(*this, {.Settings = settings,
                              .Damage = activation.DamageAllocation,
                              .Owner = action.RootActor(),
                              .ActionId = action.ActionId(),
                              .SourceActionId = source.IsValid() ? source : action.ActionId()});
    hazards.emplace_back(hazard);
    return hazard;
}

Task<> ProjectileHazardSystem::DeployMine(const ProjectileHazardSettings& settings,
                                          const ProjectileActivationContext& activation,
                                          const ProjectileContact& contact)
{
    const PersistentProjectileHazard& mine = Place(settings, activation, {contact.Position, contact.Rotation});
    // The mine takes over the projectile's motion and moves on from the contact.
    mine.Get<RigidBody>()->SetVelocity(contact.Velocity);
    const ProjectileMineDeployment* deployment = mine.Deployment();
    return deployment ? deployment->Completion() : Task<>();
}

void ProjectileHazardSystem::DeploySticky(const ProjectileHazardSettings& settings, float movementThreshold,
                                          const ProjectileTerminalContext& context)
{
    const ProjectileContact& contact = context.Contact;
    PersistentProjectileHazard& charge = Place(settings, context.Activation, {contact.Point, contact.Rotation});
    // It has to be placed first, as StickTo measures from where its body is. Without a collider it
    // isn't sticky, and being moved won't trigger it.
    if (contact.OtherCollider) charge.StickTo(*contact.OtherCollider, contact.Normal, movementThreshold);
}

// ---- Waiting

void ProjectileHazardSystem::SetCombatActive(bool value)
{
    isCombatActive = value;
    if (value) return;
    // Mines still deploying are released, or their shots would go on waiting. The loop runs over a
    // copy, so the list may change meanwhile.
    for (const Hazard& hazard : std::vector(hazards))
        if (ProjectileMineDeployment* deployment = hazard ? hazard->Deployment() : nullptr) deployment->CompleteWait();
}

/// What fails is taken away without a blast; the others go on.
void ProjectileHazardSystem::FixedTick(float deltaTime, int)
{
    // A tick may set charges off and so shorten the list, hence the copy. Charges placed during
    // this step get their first tick in the next one.
    ticking = hazards;
    for (const Hazard& hazard : ticking)
        try
        {
            if (hazard)
                hazard->Tick(deltaTime, isCombatActive);
            else
                std::erase(hazards, hazard);
        }
        catch (...)
        {
            Log::Exception(std::current_exception(), this);
            Remove(hazard);
        }
}

bool ProjectileHazardSystem::HasNearbyVehicle(const PersistentProjectileHazard& hazard)
{
    const float radius = hazard.Load().Settings.TriggerRadius;
    // A radius of 0 skips the search. The host is left out, or a charge would be triggered by the
    // vehicle that carries it; the owner gets no such exception.
    return radius > 0 && std::ranges::any_of(targets.FindEntities(hazard.Position(), radius), [&](const auto& entity) {
               return entity != hazard.Host() && IsAlive(entity) && TryResolve<IEntityImpactReceiver>(entity);
           });
}

// ---- Going off

void ProjectileHazardSystem::Detonate(PersistentProjectileHazard& hazard)
{
    if (!isCombatActive || hazard.IsResolved()) return;
    // Resolved before it is queued, so that it can't be queued twice.
    hazard.Resolve();
    detonations.emplace_back(hazard);
    // Reached when a blast sets off another charge: if A's blast hits B, B just joins the queue,
    // and the loop already running explodes it after A.
    if (isExploding) return;

    const CombatDamageBatch::Lease open = damageBatch.Begin();
    isExploding = true;
    while (!detonations.empty())
    {
        const Hazard next = detonations.front();
        // Taken off before the blast, which may itself add to the queue.
        detonations.pop_front();
        if (next) Explode(*next);
        // Comes after the blast, since Explode still reads the charge's load and position.
        Remove(next);
    }
    isExploding = false;
}

void ProjectileHazardSystem::Explode(PersistentProjectileHazard& hazard)
{
    const PersistentProjectileHazard::Charge& load = hazard.Load();
    // Each blast gets an action of its own, in the name of whoever left the charge, and closes it
    // below.
    const CombatActionContext action = actions.BeginEffect(load.Owner, load.SourceActionId);
    const auto explode = [&] {
        const Vec3 place = hazard.Position();
        PoolingSystem::Pool(load.Settings.ExplosionEffectResource.Load(), {.Position = place});
        Forget(impacts
                   .Execute({.Point = place,
                             .Normal = Axis::Up,
                             .Direction = Axis::Up,
                             .HitMask = shooting.HitMask,
                             .Settings = load.Settings.Damage,
                             .Damage = load.Damage->Consume(1),
                             .Policy = {.DamageOwner = true},
                             .Action = action.DeriveProjectile(hazard.Object().InstanceId()),
                             .UseRadialForce = true,
                             .PlayDamageHaptic = false})
                   .Completion,
               this);
    };
    // An error is logged here, so that the action is still sealed and the other queued charges get
    // their turn.
    LogErrors(explode, this);
    actions.Seal(action);
}

void ProjectileHazardSystem::Remove(const Hazard& hazard)
{
    // The argument mustn't be an element of this list: erasing would shift what the reference
    // reads. So the callers pass a local or an element of a copy. A charge that no longer exists
    // is still struck off.
    std::erase(hazards, hazard);
    if (!hazard) return;
    hazard->Resolve();
    hazard->Object().SetActive(false);
    Destroy(hazard->Object());
}

void ProjectileHazardSystem::Clear()
{
    // With combat off first, nothing can go off while the charges are taken away. It stays off
    // until it is turned on again.
    SetCombatActive(false);
    // Charges still waiting to explode are dropped, and the loop below removes them without a
    // blast.
    detonations.clear();
    for (const Hazard& hazard : std::vector(hazards))
        Remove(hazard);
}

} // namespace KV
