/*
 * Keeps the burning places that projectiles leave and harms whoever is within them. Each tick
 * moves the fires along with their hosts and sets off what reacts to fire; damage to entities
 * comes per tick for real-time fires and at the start of a turn for the others. Each round of harm
 * is an action of its own in the shooter's name, sealed when done. A fire that goes out is only
 * marked at first: its flames burn down in a task of their own, and the next tick drops it from
 * the list.
 */
#include "game/combat/hazards/FireAreaSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/scene/ScopeComponent.h"
#include "engine/scene/Transform.h"
#include "game/combat/impacts/EntityCombatAttribution.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "game/combat/projectiles/damage/ProjectileDamageAllocation.h"

namespace KV
{

struct FireAreaSystem::Fire
{
    /// Rides along with whom it burns. It stays where he was last.
    void Follow()
    {
        // A host that is gone or switched off is let go for good, so the fire doesn't jump to him
        // if he comes back.
        if (!Host) return;
        if (!Host->Object().IsActive())
            Host = {};
        else if (Place)
            Place->GetTransform().SetPosition(Host->ToWorldPoint(HostPoint));
    }

    // The place may be destroyed before the fire is; then the world's origin stands in for it.
    Vec3 Point() const { return Place ? Place->GetTransform().Position() : Vec3(); }

    ProjectileEffectTimeMode Mode;
    float Radius;
    float Remaining; // turns or seconds
    // Keeps a turn-based fire from burning in the turn that lit it.
    int LitInTurn;
    CombatActor Owner;
    CombatActionId SourceAction;
    ProjectileDamageAllocation::Pointer Damage;
    Ref<SceneObject> Place;
    Ref<FireAreaVisual> Flames;
    Ref<Transform> Host;
    Vec3 HostPoint; // in the host's space
    bool IsOut = false;
};

FireAreaSystem::FireAreaSystem(CombatActionTracker& actions, CombatDamageBatch& damageBatch,
                               const ShootingConfig& shooting, Scope& level)
    : actions(actions), damageBatch(damageBatch), targets(shooting), level(level)
{}

void FireAreaSystem::DeployFire(const FireAreaTerminalEffectConfig& config, const ProjectileTerminalContext& context,
                                int turnId)
{
    if (!isCombatActive) return;
    SceneObject& place = SceneOf(level).Create("Projectile fire");
    place.GetTransform().SetPosition(context.Contact.Point);
    const CombatActionContext& shot = context.Activation.ActionContext;
    // The source is the shot's own source action if it has one, otherwise the shot itself, so harm
    // leads back to where the chain began.
    const auto fire = std::make_shared<Fire>(Fire{
        .Mode = config.Mode,
        .Radius = config.Radius,
        .Remaining = config.Duration,
        .LitInTurn = turnId,
        .Owner = shot.RootActor(),
        .SourceAction = shot.SourceActionId().IsValid() ? shot.SourceActionId() : shot.ActionId(),
        .Damage = context.Activation.DamageAllocation,
        .Place = place,
        .HostPoint = context.EntityLocalPoint,
    });
    if (const auto flames = config.VisualResource.Load()) fire->Flames = Instantiate(flames, {.Parent = &place});
    if (fire->Flames) fire->Flames->Begin(config.Radius);
    // Without a host the fire stays at the contact point. With one, it keeps the point of the hit
    // in his space and turns with him.
    if (config.FollowHitEntity && context.DirectHitEntity) fire->Host = context.DirectHitEntity->GetTransform();
    fires.push_back(fire);
    const CombatDamageBatch::Lease open = damageBatch.Begin(); // all that it sets off is one blow
    // Explosives in reach needn't wait for the next tick, and a turn-based fire sets them off in
    // its first turn too.
    Ignite(*fire);
}

/// What comes meanwhile waits for the next time. A fire whose harm fails goes out, and the others burn on.
template <class Call>
void FireAreaSystem::ForEach(Call call)
{
    // The count is fixed up front, as a call may deploy new fires. The size is checked again
    // because a call may also clear the list.
    const std::size_t count = fires.size();
    for (std::size_t i = 0; i < count && i < fires.size(); i++)
    {
        // A copy of the pointer, so the fire outlives its removal from the list during the call.
        const std::shared_ptr<Fire> fire = fires[i];
        if (fire->IsOut) continue;
        try
        {
            call(fire);
        }
        catch (...)
        {
            Log::Exception(std::current_exception(), this);
            Extinguish(fire);
        }
    }
}

void FireAreaSystem::BeginTurn(int turnId)
{
    Burn(ProjectileEffectTimeMode::TurnBased, 1, turnId);
}

void FireAreaSystem::FixedTick(float deltaTime, int turnId)
{
    // Removal happens here, outside ForEach, so the indices of a running loop aren't shifted by
    // it.
    std::erase_if(fires, [](const auto& fire) { return fire->IsOut; });
    ForEach([this](const auto& fire) {
        fire->Follow();
        Ignite(*fire);
    });
    Burn(ProjectileEffectTimeMode::RealTime, deltaTime, turnId);
}

/// Does something in the shooter's name, as an action of its own.
template <class Call>
void FireAreaSystem::Act(const Fire& fire, Call harm)
{
    // The destructor seals the action even when the harm throws, before ForEach catches the error
    // and puts the fire out.
    struct Step
    {
        ~Step() { Actions.Seal(Context); }

        CombatActionTracker& Actions;
        const CombatActionContext Context;
    } step{actions, actions.BeginEffect(fire.Owner, fire.SourceAction)};

    harm(step.Context.DeriveProjectile(fire.Place.InstanceId()));
}

void FireAreaSystem::Ignite(const Fire& fire)
{
    if (!isCombatActive) return;
    // Copied because the query's list is good only until its next call, and an exposed receiver
    // may lead to one. It also avoids opening an action when nobody reacts.
    std::vector<Ref<IFireExposureReceiver>> reached;
    for (const Ref<IFireExposureReceiver>& receiver : targets.FindFireReceivers(fire.Point(), fire.Radius))
        if (receiver->ReactsToFire()) reached.push_back(receiver);
    if (reached.empty()) return;
    Act(fire, [&](const CombatActionContext& action) {
        // Everything is asked again for each receiver: an earlier one may have ended the combat,
        // put out the fire, or destroyed or set off this one.
        for (const Ref<IFireExposureReceiver>& receiver : reached)
            if (isCombatActive && !fire.IsOut && receiver && receiver->ReactsToFire()) receiver->OnFireExposure(action);
    });
}

void FireAreaSystem::Burn(ProjectileEffectTimeMode mode, float elapsed, int turnId)
{
    // Declared outside the loop, so one batch of notifications spans all the fires of this round.
    EntityDamageNotificationBatch notifications;
    ForEach([&](const auto& fire) {
        // A fire lit in turn 3 first burns when turn 4 begins. Real-time fires have no such delay.
        const bool isTooNew = mode == ProjectileEffectTimeMode::TurnBased && fire->LitInTurn >= turnId;
        if (!isCombatActive || fire->Mode != mode || isTooNew) return;
        fire->Follow();
        // The last step is cut to what is left: 2.5 turns burn as 1, 1 and 0.5.
        BurnAround(*fire, std::min(elapsed, fire->Remaining), notifications);
        if (fire->Remaining <= 0) Extinguish(fire);
    });
}

/// Everybody within takes the whole damage of this time.
void FireAreaSystem::BurnAround(Fire& fire, float elapsed, EntityDamageNotificationBatch& notifications)
{
    // The share is that of the time left, not of the whole duration. A fire of three turns asks
    // for 1/3, then 1/2, then 1, so its last step reserves all that remains.
    const ImpactDamage damage = fire.Damage->Reserve(elapsed / fire.Remaining)->Consume(1);
    // Must follow the reservation, whose share is reckoned from the time before this step.
    fire.Remaining -= elapsed;

    // A turn asks for at least one point. A single tick may come to none, and whoever gets none is
    // left out below.
    const int least = fire.Mode == ProjectileEffectTimeMode::TurnBased ? 1 : 0;
    // All points are worked out before anybody is harmed, because harm may start another search
    // that overwrites the query's list.
    std::vector<std::pair<Ref<GameEntityScope>, int>> burnt;
    for (const Ref<GameEntityScope>& entity : targets.FindEntities(fire.Point(), fire.Radius))
    {
        if (!IsAlive(entity)) continue;
        const int maxHealth = entity->Resolve<EntityHealth>().MaxHealth().Value();
        const int points = damage.Resolve(entity->Object().InstanceId(), maxHealth, 1, 1, least);
        if (points > 0) burnt.emplace_back(entity, points);
    }
    if (burnt.empty()) return;
    Act(fire, [&](const CombatActionContext& action) {
        for (const auto& [entity, points] : burnt)
        {
            // Harm to an earlier one may have killed this one too.
            if (!IsAlive(entity)) continue;
            // Read before the damage, which may destroy or move the entity.
            const Vec3 place = entity->GetTransform().Position();
            const EntityDamageResult result =
                entity->Resolve<EntityCombatAttribution>().ApplyDamage(points, action, place, &notifications);
            action.TryRecord(EntityDamageOutcome{.Context = action,
                                                 .Target = CombatActor::FromEntity(entity),
                                                 .Damage = result,
                                                 .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
        }
    });
}

void FireAreaSystem::Extinguish(const std::shared_ptr<Fire>& fire)
{
    // The mark makes a second call harmless, so the flames stop once and one task burns them out.
    if (std::exchange(fire->IsOut, true)) return;
    if (fire->Flames) fire->Flames->Stop();
    Forget(BurnOutAsync(fire), this);
}

Task<> FireAreaSystem::BurnOutAsync(std::shared_ptr<Fire> fire)
{
    // Goes on following the host while the last flames die down. A cancelled lifetime makes the
    // wait false, which leads straight to removing the place.
    while (fire->Flames && fire->Flames->IsBurning() && co_await UnlessCancelled(NextFrame(lifetime.GetToken())))
        fire->Follow();
    Destroy(fire->Place);
}

void FireAreaSystem::Clear()
{
    // Comes first, so that fires still in a loop further up do no more harm.
    isCombatActive = false;
    // The list is emptied before the fires go out, so a ForEach that is still running ends at its
    // size check.
    for (const std::shared_ptr<Fire>& fire : std::exchange(fires, {}))
        Extinguish(fire);
}

void FireAreaSystem::Dispose()
{
    Clear();
    // Clear leaves flames burning down; this ends their waits, and the tasks then remove the
    // places.
    lifetime.Cancel();
}

} // namespace KV
