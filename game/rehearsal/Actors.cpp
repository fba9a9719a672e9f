#include "game/rehearsal/Actors.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/core/Clock.h"
#include "engine/core/Errors.h"
#include "engine/scene/Transform.h"
#include "game/battle/PresentationAnchor.h"
#include "game/combat/impacts/EntityCombatAttribution.h"
#include "game/combat/projectiles/ProjectileDamageAllocation.h"

#include <cmath>

namespace KV
{

namespace
{

constexpr Vec3 Gravity{0, -9.81f, 0};
constexpr float AftermathSeconds = 1, LateSeconds = 3;

std::exception_ptr Failure(std::string sentence)
{
    return std::make_exception_ptr(Error("Scripted: " + std::move(sentence)));
}

} // namespace

Gunner::Gunner(GameEntityScope& entity, VehicleFireSystem& trigger, const Armament& armament,
               ICombatActionFactory& actions, CombatDamageBatch& damage, Rehearsal& rehearsal)
    : entity(entity), trigger(trigger), armament(armament), actions(actions), damage(damage), rehearsal(rehearsal)
{}

bool Gunner::Fire(const ScriptedTurn& turn)
{
    if (trigger.CurrentShot() || !IsAlive(entity)) return false;
    Forget(ShootAsync(turn, Aim(turn)), this);
    return true;
}

bool Gunner::Fire(ScriptedTurn turn, const VehicleAimSolution& solution)
{
    if (trigger.CurrentShot() || !IsAlive(entity)) return false;
    const BallisticTrajectory& arc = solution.Trajectory;
    const float speed = arc.InitialVelocity.y, pull = -arc.Gravity.y, height = arc.Origin.y;
    turn.Flight = (speed + std::sqrt(speed * speed + 2 * pull * height)) / pull;
    Forget(ShootAsync(turn, arc), this);
    return true;
}

/// The arc that takes the shell to its first target in the given time.
BallisticTrajectory Gunner::Aim(const ScriptedTurn& turn) const
{
    const Vec3 origin = PresentationAnchorOf(entity).Position();
    const int target = turn.Hits.empty() ? 0 : turn.Hits[0].Target;
    const Vec3 goal = PresentationAnchorOf(*rehearsal.Roster().Entities()[static_cast<std::size_t>(target)]).Position();
    const float time = std::max(turn.Flight, 0.1f);
    return {origin, (goal - origin) / time - Gravity * (time / 2), Gravity};
}

Task<> Gunner::ShootAsync(ScriptedTurn turn, BallisticTrajectory arc)
{
    const CombatActionContext context = actions.Begin(entity);
    SceneObject& shell = entity.GetScene().Create("Shell");
    shell.GetTransform().SetPosition(arc.Origin);

    CompletionSource<> tracked;
    CompletionSource<bool> aftermath;
    CompletionSource<ShotResult> completion;
    trigger.StartShot({.Weapon = armament.Selected().Value(),
                       .Trajectory = arc,
                       .ActionContext = context,
                       .Tracking = ShotTracking{shell.GetTransform(), tracked.GetTask(), aftermath.GetTask()},
                       .Completion = completion.GetTask()});
    LogErrors([this] { rehearsal.Reach(BattleMoment::ShotStarts); }, this);

    const Outcome<ShotResult> end = co_await Settle(FlyAsync(turn, arc, context, shell));
    aftermath.TrySetResult(end.HasValue() && turn.End == ShotEnd::Lands);
    if (end.HasValue()) co_await Settle(Delay(AftermathSeconds, lifetime.GetToken()));
    tracked.TrySetResult();
    Destroy(shell);
    if (end.HasValue())
        completion.TrySetResult(end.Value());
    else if (end.IsFailed())
        completion.TrySetFailed(end.Failure());
    else
        completion.TrySetCancelled();
}

Task<ShotResult> Gunner::FlyAsync(ScriptedTurn turn, BallisticTrajectory arc, CombatActionContext context,
                                  Ref<SceneObject> shell)
{
    const double start = Clock::Current().Now();
    co_await WaitUntil(
        [shell, arc, start, flight = turn.Flight] {
            const auto time = std::min(static_cast<float>(Clock::Current().Now() - start), flight);
            shell->GetTransform().SetPose(arc.GetPosition(time), LookRotation(arc.GetVelocity(time)));
            return time >= flight;
        },
        lifetime.GetToken());
    if (turn.End == ShotEnd::IsCancelled) throw Cancelled();
    if (turn.End == ShotEnd::Fails) std::rethrow_exception(Failure("the shell is a dud."));
    if (turn.End == ShotEnd::Drowns)
        co_return {{{{1}, {}, ProjectileResolution::Deactivated(ProjectileDeactivationReason::Water)}}, {}};

    ShotResult result;
    for (const ScriptedHit& hit : turn.Hits)
        if (const auto& target = rehearsal.Roster().Entities()[hit.Target]; !Contains(result.AffectedEntities, target))
            result.AffectedEntities.push_back(target);
    result.ProjectileResults = {{{1}, {}, ProjectileResolution::Impacted(result.AffectedEntities)}};

    const CombatActionContext impact = context.DeriveProjectile(shell.InstanceId());
    const CombatDamageBatch::Lease open = damage.Begin();
    if (turn.OpenDamage > 0 && !turn.Hits.empty())
    {
        Forget(HarmLaterAsync(impact, {turn.Hits.back()}, turn.OpenDamage), this);
        turn.Hits.pop_back();
    }
    Harm(impact, turn.Hits, true);
    co_return result;
}

/// Like barrels that go off one after another.
Task<> Gunner::HarmLaterAsync(CombatActionContext context, std::vector<ScriptedHit> hits, float seconds)
{
    const CombatDamageBatch::Lease open = damage.Begin();
    const CombatActionLease lease = context.AcquireLease();
    co_await Delay(seconds, lifetime.GetToken());
    Harm(context, hits, false);
}

void Gunner::Harm(const CombatActionContext& context, const std::vector<ScriptedHit>& hits, bool isDirectHit)
{
    double total = 0;
    std::vector<double> weights;
    for (const ScriptedHit& hit : hits)
        total += weights.emplace_back(hit.Damage);
    if (!(total > 0)) return;

    const auto shares = ProjectileDamageAllocation::CreateRoots(total, 1)[0]->ReserveShares(weights);
    for (std::size_t i = 0; i < hits.size(); i++)
    {
        const Ref<GameEntityScope> target = rehearsal.Roster().Entities()[hits[i].Target];
        auto* attribution = TryResolve<EntityCombatAttribution>(target);
        if (!attribution) continue;
        const int maxHealth = target->Resolve<EntityHealth>().MaxHealth().Value();
        const int points = shares[i]->Consume(1).Resolve(target.InstanceId(), maxHealth, 1, 1, 0);
        rehearsal.HarmDealt.Raise(context.ActionId(), target->Object().InstanceId(), hits[i].Damage);
        const EntityDamageResult result =
            attribution->ApplyDamage(points, context, PresentationAnchorOf(*target).Position());
        if (!target) return; // somebody has ended the level in answer to that
        context.TryRecord(EntityDamageOutcome{.Context = context,
                                              .Target = CombatActor::FromEntity(target),
                                              .Damage = result,
                                              .IsDirectHit = isDirectHit,
                                              .OccurredAt = static_cast<float>(Clock::Current().UnscaledNow())});
    }
}

PlayerActor::PlayerActor(IVehicleInputController& hand, const VehicleAimSystem& aim, Gunner& gunner,
                         Rehearsal& rehearsal)
    : hand(hand), aim(aim), gunner(gunner), rehearsal(rehearsal)
{}

void PlayerActor::Initialize()
{
    activity = hand.IsActive().Subscribe([this](bool isActive) {
        turn.reset();
        if (!isActive) return;
        turn = std::make_unique<CancellationScope>();
        Forget(ActAsync(turn->GetToken()), this);
    });
}

Task<> PlayerActor::ActAsync(Token token)
{
    script = rehearsal.NextTurn();
    for (const Stroke& stroke : std::vector(script.Strokes))
        co_await DrawAsync(stroke, token);
    if (!script.Strokes.empty() || !script.After) co_return;
    co_await Delay(*script.After, token);
    gunner.Fire(script);
}

void PlayerActor::PostLateTick()
{
    if (!aim.CurrentSolution() || !hand.ConsumeFireRequest()) return;
    rehearsal.FingerFired.Raise(aim.CurrentAngles());
    gunner.Fire(script, *aim.CurrentSolution());
}

void PlayerActor::Dispose()
{
    activity.Reset();
    turn.reset();
}

OpponentActor::OpponentActor(Gunner& gunner, VehicleFireSystem& trigger, const BattleRules& rules, Rehearsal& rehearsal)
    : gunner(gunner), trigger(trigger), rules(rules), rehearsal(rehearsal)
{}

Task<std::optional<ShotOperation>> OpponentActor::ExecuteTurnAsync(Ref<GameEntityScope>, Token token)
{
    const ScriptedTurn script = rehearsal.NextTurn();
    if (script.Answer == OpponentAnswer::Fails) std::rethrow_exception(Failure("the opponent has lost its head."));
    if (script.Answer == OpponentAnswer::IsCancelled) throw Cancelled();
    if (script.Answer == OpponentAnswer::Late)
    {
        co_await Delay(script.After.value_or(0) + LateSeconds, lifetime.GetToken());
        co_return std::nullopt;
    }
    if (!script.After && !rules.HasTurnTimeLimit()) co_return std::nullopt;
    co_await Delay(script.After.value_or(1e6f), token);
    Task<ShotOperation> shot = trigger.WaitForNextShotAsync(token);
    if (!gunner.Fire(script)) co_return std::nullopt;
    co_return co_await std::move(shot);
}

Task<> OpponentActor::ExecuteEvasionAsync(Token token)
{
    co_await Delay(1, token);
}

Task<> ScriptedCamera::ChangeModeAsync(GameplayCameraMode, GameplayCameraTargets, Token token)
{
    const float seconds = rehearsal.Script().Camera;
    return seconds > 0 ? Delay(seconds, std::move(token), Time::Unscaled) : Task<>();
}

Task<> WatchedCamera::ChangeModeAsync(GameplayCameraMode mode, GameplayCameraTargets targets, Token token)
{
    calls++;
    if (token.IsCancelled() && mode == GameplayCameraMode::OpponentEntity) AskedInVain.Raise();
    co_await camera.ChangeModeAsync(mode, targets, token);
    ViewReached.Raise(mode);
}

void WatchedCamera::FreezeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor)
{
    calls++;
    camera.FreezeEntityTargets(root, presentationAnchor);
}

void WatchedCamera::ResumeEntityTargets(Ref<Transform> root, Ref<Transform> presentationAnchor)
{
    calls++;
    camera.ResumeEntityTargets(root, presentationAnchor);
}

void WatchedCamera::FreezeTracking(Ref<Transform> target)
{
    calls++;
    camera.FreezeTracking(target);
}

bool World::TryBegin()
{
    rehearsal.Reach(BattleMoment::SessionBegins);
    return true;
}

void World::Complete(MatchOutcome outcome, MatchEndReason reason)
{
    SessionCompleted.Raise(outcome, reason);
    rehearsal.Reach(BattleMoment::SessionCompletes);
}

Task<bool> World::ExecuteAsync(DeathContext, float, Token token)
{
    const ScriptedRevive answer = rehearsal.NextRevive();
    co_await Delay(1, token, Time::Unscaled);
    if (answer.Fails) std::rethrow_exception(Failure("the revive screen is broken."));
    ReviveOffered.Raise(answer.IsAccepted);
    co_return answer.IsAccepted;
}

} // namespace KV
