/*
 * Carries out blasts and the contacts of projectiles that fly on. A blast gathers its colliders
 * once, reduces them to one target for each entity and one voxel target for each structure, and
 * works out the damage before any of it lands. Entities are harmed and pushed first, hazards are
 * woken next, and the digging starts last; its tasks are joined into the completion that the
 * caller gets. A direct contact goes a shorter way, with a single collider and without a push or a
 * call to hazards.
 */
#include "game/combat/impacts/ImpactEffectExecutor.h"

#include "engine/async/Combine.h"
#include "engine/core/Clock.h"
#include "engine/physics/Physics.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/entities/VehiclePart.h"
#include "game/combat/impacts/CombatVoxelDamageExecutor.h"
#include "game/combat/impacts/EntityCombatAttribution.h"
#include "game/combat/impacts/VehicleImpactReceiver.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "voxels/VoxelsContainer.h"

#include <algorithm>
#include <cmath>

namespace KV
{

namespace
{

using Cindrel::DestructibleVoxels;

/// An entity that an impact reaches, and the one collider by which it does.
struct DamageTarget
{
    DamageTarget(GameEntityScope& entity, Collider& collider, float distance, bool isDirectHit)
        : Entity(entity), Collider(collider), Zone(collider.Get<EntityDamageZone>()), Distance(distance),
          IsDirectHit(isDirectHit)
    {}

    void Resolve(const ImpactDamage& damage, const ImpactDamagePolicy& policy, float radius)
    {
        const int maxHealth = Entity->Resolve<EntityHealth>().MaxHealth().Value();
        const float zoneMultiplier = Zone && !policy.IgnoreDamageZones ? Zone->HealthDamageMultiplier() : 1;
        Damage = damage.Resolve(Entity->Object().InstanceId(), maxHealth, zoneMultiplier,
                                policy.GetMultiplier(Distance, radius), 0);
        // A zone sizes the crater by the percentage of maximum health: 30 points on 120 health are
        // passed on as 25. Without a zone the default crater stays.
        if (Zone) Crater = Zone->EvaluateVoxelDamage(static_cast<float>(Damage) * 100 / static_cast<float>(maxHealth));
    }

    Ref<GameEntityScope> Entity;
    Ref<Engine::Collider> Collider;
    Ref<EntityDamageZone> Zone;
    float Distance; // 0 for a direct hit
    bool IsDirectHit;
    int Damage = 0;
    EntityVoxelDamageParameters Crater;
};

/// A zone tells more about a hit than the bare body, and the nearer collider more than the farther one.
bool IsBetter(const DamageTarget& a, const DamageTarget& b)
{
    // When just one of the two has a zone, it wins at any distance: a zone 2 away beats a bare
    // collider 1 away.
    if (a.Zone.IsEmpty() != b.Zone.IsEmpty()) return b.Zone.IsEmpty();
    return a.Distance < b.Distance;
}

EntityDamageResult Harm(const DamageTarget& target, Vec3 point, const CombatActionContext& action, bool isPassThrough)
{
    auto& attribution = target.Entity->Resolve<EntityCombatAttribution>();
    // Splash damage is placed where the target's collider is nearest to the blast, not at the
    // blast's centre.
    const Vec3 place = target.IsDirectHit ? point : target.Collider->ClosestPoint(point);
    return attribution.ApplyDamage(target.Damage, action, place, nullptr, isPassThrough);
}

void Record(const DamageTarget& target, const EntityDamageResult& damage, Vec3 impulse,
            const CombatActionContext& action)
{
    // The blow has already landed when this runs, so the collider may be gone; then the part is
    // left out.
    const VehiclePart* part =
        target.Collider ? target.Collider->Object().GetInParents<VehiclePart>(Inactive::Include) : nullptr;
    action.TryRecord(EntityDamageOutcome{.Context = action,
                                         .Target = CombatActor::FromEntity(target.Entity),
                                         .Damage = damage,
                                         .AppliedImpulse = impulse,
                                         .IsDirectHit = target.IsDirectHit,
                                         .ZoneInfo = target.Zone ? std::optional(target.Zone->Info()) : std::nullopt,
                                         .VehiclePartHitInfo =
                                             part ? std::optional(VehiclePartHitInfo{part->PartType()}) : std::nullopt,
                                         .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
}

/// One blast, step by step.
class Impact
{
public:
    Impact(const ImpactRequest& request, CombatVoxelDamageExecutor& voxelDamage)
        : request(request), settings(request.Settings), voxelDamage(voxelDamage)
    {}

    // The order matters: craters come from the targets' damage, so voxels are chosen after the
    // targets, but before the harm, which may remove entities.
    void Run()
    {
        // Triggers are wanted for the hazards alone; the searches for targets and voxels skip
        // them.
        Physics::Current().OverlapSphere(request.Point, settings.DamageRadius, {request.HitMask, Triggers::Include},
                                         found);
        FindTargets();
        FindVoxels();
        HarmTargets();
        WakeHazards();
        Dig();
    }

    std::vector<Ref<GameEntityScope>> Affected;
    std::vector<Task<>> Holes;

private:
    struct VoxelTarget
    {
        Ref<DestructibleVoxels> Voxels;
        EntityVoxelDamageParameters Crater;
        bool BelongsToEntity;
    };

    void FindTargets();
    void AddTarget(const DamageTarget& target, bool replaces);
    const DamageTarget* FindTarget(const GameEntityScope* entity) const;
    void FindVoxels();
    void AddVoxels(DestructibleVoxels& voxels, const EntityVoxelDamageParameters& crater, bool belongsToEntity);
    void HarmTargets();
    Vec3 Push(const DamageTarget& target) const;
    void WakeHazards();
    void Dig();

    // Held by reference, so an impact must not outlive the call that made it. The digging tasks
    // take their arguments by value and may run on.
    const ImpactRequest& request;
    const ProjectileDamageConfig& settings;
    CombatVoxelDamageExecutor& voxelDamage;
    std::vector<Ref<Collider>> found; // within the radius, triggers too
    std::vector<DamageTarget> targets;
    std::vector<VoxelTarget> voxelTargets;
};

void Impact::FindTargets()
{
    const auto add = [this](Collider& collider, bool isDirectHit) {
        auto* entity = collider.Object().GetInParents<GameEntityScope>();
        if (!entity || !entity->IsResolvable()) return;
        // The owner is spared unless the policy says otherwise, even from a direct hit.
        if (request.Owner == Ref(*entity) && !request.Policy.DamageOwner) return;
        const float distance = isDirectHit ? 0 : Distance(request.Point, collider.ClosestPoint(request.Point));
        AddTarget({*entity, collider, distance, isDirectHit}, isDirectHit);
    };
    if (settings.HasSplashDamage)
        for (const Ref<Collider>& collider : found)
            if (!collider->IsTrigger()) add(*collider, false);
    // Comes last and replaces what the splash has found for the same entity, so the collider that
    // was really hit counts, at distance 0, even if another one has a zone.
    if (request.DirectHitCollider) add(*request.DirectHitCollider, true);

    // Only now is the collider of each entity settled, and with it the zone and the distance on
    // which the damage depends.
    for (DamageTarget& target : targets)
        target.Resolve(request.Damage, request.Policy, settings.DamageRadius);
}

void Impact::AddTarget(const DamageTarget& target, bool replaces)
{
    const auto known = std::ranges::find(targets, target.Entity, &DamageTarget::Entity);
    if (known == targets.end())
        targets.push_back(target);
    else if (replaces || IsBetter(target, *known))
        *known = target;
}

// The pointer leads into the list of targets and holds only until that list changes.
const DamageTarget* Impact::FindTarget(const GameEntityScope* entity) const
{
    const auto target = std::ranges::find_if(targets, [&](const auto& known) { return known.Entity.Get() == entity; });
    return target == targets.end() ? nullptr : &*target;
}

/// An entity's own cells go only where the entity itself is harmed.
void Impact::FindVoxels()
{
    if (request.DirectHitCollider)
    {
        const SceneObject& object = request.DirectHitCollider->Object();
        auto* voxels = object.GetInParents<DestructibleVoxels>();
        const DamageTarget* target = voxels ? FindTarget(voxels->Object().GetInParents<GameEntityScope>()) : nullptr;
        // Goes in before the splash loop, because the first entry for a structure stays. Here no
        // cell has to lie within the radius.
        if (target && target->IsDirectHit) AddVoxels(*voxels, target->Crater, true);
    }
    for (const Ref<Collider>& collider : found)
    {
        auto* voxels = collider->IsTrigger() ? nullptr : collider->Object().GetInParents<DestructibleVoxels>();
        if (!voxels || !voxels->VoxelsContainer()) continue;
        const auto* entity = voxels->Object().GetInParents<GameEntityScope>();
        const DamageTarget* target = entity ? FindTarget(entity) : nullptr;
        // An entity that is no target, such as a spared owner, keeps its cells.
        if (entity && !target) continue;
        const EntityVoxelDamageParameters crater = target ? target->Crater : EntityVoxelDamageParameters();
        const float radius = crater.CalculateRadius(settings.DamageRadius);
        // The collider only shows that the object is near. A cell must lie within the crater's own
        // radius, or there is nothing to dig.
        if (voxels->VoxelsContainer()->TryGetClosestVoxelPoint(request.Point, radius))
            AddVoxels(*voxels, crater, entity != nullptr);
    }
}

/// The damage of one piece of a structure goes on into the others by itself.
void Impact::AddVoxels(DestructibleVoxels& voxels, const EntityVoxelDamageParameters& crater, bool belongsToEntity)
{
    // Voxels without an attachment graph are compared by themselves alone, otherwise all such
    // pieces would pass for one structure.
    const bool isReached = std::ranges::any_of(voxelTargets, [&](const VoxelTarget& known) {
        return known.Voxels.Get() == &voxels ||
               (voxels.AttachmentGraph() && voxels.AttachmentGraph() == known.Voxels->AttachmentGraph());
    });
    if (!isReached && crater.CalculateRadius(settings.DamageRadius) > 0)
        voxelTargets.push_back({voxels, crater, belongsToEntity});
}

void Impact::HarmTargets()
{
    Ref<EntityDamageZone> felt; // the zone that the player feels in his hands
    bool isFeltDirectly = false;
    for (const DamageTarget& target : targets)
    {
        if (!target.Entity || !target.Entity->IsResolvable()) continue; // somebody has answered to an earlier blow
        const EntityDamageResult result = Harm(target, request.Point, request.Action, false);
        Affected.push_back(target.Entity);
        // The blow itself may have removed the entity, and what follows needs it.
        if (!target.Entity) continue;
        if (request.Policy.DamageApplied) request.Policy.DamageApplied(*target.Entity, result, target.IsDirectHit);
        if (result.WasApplied() && target.Zone)
        {
            target.Zone->NotifyDamage();
            // The first harmed zone is kept until a direct one comes: after splash, splash, direct
            // it is the third that is felt.
            if (!felt || (target.IsDirectHit && !isFeltDirectly)) felt = target.Zone;
            isFeltDirectly |= target.IsDirectHit;
        }
        // The push happens here, even when no damage was applied, and its impulse is booked with
        // the outcome.
        Record(target, result, Push(target), request.Action);
    }
    if (request.PlayDamageHaptic && felt) Haptics::Current().Play(felt->DamageHaptic());
}

Vec3 Impact::Push(const DamageTarget& target) const
{
    auto* receiver = TryResolve<IEntityImpactReceiver>(target.Entity);
    return receiver ? receiver->ApplyImpact(request.Point, request.Normal, settings.Force, request.UseRadialForce,
                                            request.Action)
                    : Vec3();
}

void Impact::WakeHazards()
{
    // A hazard may have several colliders, solid ones and triggers, but must hear of the blast
    // once. The direct hit is told first, so that it doesn't pass for splash.
    std::vector<const IProjectileImpactReceiver*> told;
    const auto tell = [&](const Ref<Collider>& collider, bool isDirectHit) {
        auto* receiver = collider ? collider->Object().GetInParents<IProjectileImpactReceiver>() : nullptr;
        if (!receiver || std::ranges::find(told, receiver) != told.end()) return;
        told.push_back(receiver);
        receiver->ReceiveProjectileImpact({request.Point, isDirectHit, request.Action});
    };
    tell(request.DirectHitCollider, true);
    if (settings.HasSplashDamage)
        for (const Ref<Collider>& collider : found)
            tell(collider, false);
}

void Impact::Dig()
{
    for (const auto& [voxels, crater, belongsToEntity] : voxelTargets)
    {
        const bool hasOwnEffect = belongsToEntity && settings.EntityHitDestructionEffect;
        Holes.emplace_back(voxelDamage.DamageAsync(
            voxels,
            {.Shape = Cindrel::DamageShape::Sphere(request.Point, crater.CalculateRadius(settings.DamageRadius),
                                                   crater.CalculatePenetrationDepth(settings.DamagePenetration)),
             .Impact = {request.Point, request.Normal, request.Direction, settings.DestructionForce},
             .ColorFill = {ToColor32(settings.DamageColor), settings.DamageColorFillDistance},
             .Effect = hasOwnEffect ? settings.EntityHitDestructionEffect : settings.DestructionEffect,
             .ScatterProfileOverride = settings.ScatterProfile},
            request.Action));
    }
}

/// Waits for all of them; the first failure counts.
Task<> CompleteAsync(std::vector<Task<>> holes, std::exception_ptr failure)
{
    // Settled first, so that one failed hole doesn't end the wait while others are still being
    // dug. A failure of the blast itself goes before that of a hole.
    const Outcome<> end = co_await Settle(WhenAll(std::move(holes)));
    if (failure) std::rethrow_exception(failure);
    end.Rethrow();
}

} // namespace

ImpactExecution ImpactEffectExecutor::Execute(const ImpactRequest& request)
{
    const CombatDamageBatch::Lease open = damageBatch.Begin(); // closes last: everything may go with it
    Impact impact(request, voxelDamage);
    std::exception_ptr failure;
    // A failure is put off into the completion: the caller still learns who was hit before it, and
    // holes already begun are still waited for.
    try
    {
        impact.Run();
    }
    catch (...)
    {
        failure = std::current_exception();
    }
    return {std::move(impact.Affected), CompleteAsync(std::move(impact.Holes), failure)};
}

ImpactExecution ImpactEffectExecutor::ExecuteDirectContact(const DirectImpactRequest& request, const Token& token)
{
    if (token.IsCancelled() || !request.Collider) return {};
    const SceneObject& object = request.Collider->Object();
    const Ref<GameEntityScope> entity = object.GetInParents<GameEntityScope>();
    // Unlike in a blast, no policy can lift this.
    if (entity == request.Owner) return {};

    const Ref<DestructibleVoxels> voxels = object.GetInParents<DestructibleVoxels>();
    // Asked before the harm, which may remove the entity.
    const bool areItsOwn = voxels && Ref(voxels->Object().GetInParents<GameEntityScope>()) == entity;
    ImpactExecution result;
    {
        // This lease ends with the block, before any digging starts.
        const CombatDamageBatch::Lease open = damageBatch.Begin();
        const Ref<EntityDamageZone> zone = request.Collider->Get<EntityDamageZone>();
        if (entity && entity->IsResolvable())
        {
            DamageTarget target(*entity, *request.Collider, 0, true);
            // The empty policy has no falloff, so the distance multiplier is 1, and zones count.
            target.Resolve(request.Damage, {}, request.Voxels.Shape.Radius);
            // Nothing is pushed here, so the outcome is booked with an empty impulse.
            Record(target, Harm(target, request.Point, request.Action, true), {}, request.Action);
            result.AffectedEntities = {entity};
        }
        // The zone hears of the contact even when no health was lost. It is tested again below,
        // because whoever listens may have removed it.
        if (zone) LogErrors([&] { zone->NotifyDamage(); }, this);
        if (zone) Haptics::Current().Play(zone->DamageHaptic());
    }
    // Voxels that belong to a different entity than the collider stay whole. The caller's token
    // goes along here, unlike in a blast.
    if (areItsOwn && request.Voxels.Shape.Radius > 0)
        result.Completion = voxelDamage.DamageAsync(voxels, request.Voxels, request.Action, token);
    return result;
}

} // namespace KV
