/*
 * Fires each kind of projectile once at a pair of targets and sums up in a line of text what the
 * shot did. A trial prepares the ground and fires in its constructor; after that Advance must be
 * called until it returns false, and then Figures has the result. Damage and removed cells come in
 * through combat events, while Follow reads the flights themselves after each frame. All trials
 * share one ground, so each mends it before it starts.
 */
#include "game/rehearsal/proving/Arsenal.h"

#include "engine/async/Combine.h"
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "game/battle/PresentationAnchor.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/input/PlayerVehicleInputController.h"
#include "game/combat/ledger/CombatActionTracker.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/common/scenes/SceneUtils.h"
#include "game/rehearsal/Stroke.h"
#include "voxels/effects/SharedPool.h"

#include <algorithm>
#include <fmt/format.h>

namespace KV
{

namespace
{

// Frame is the length of a simulated step, Calm the quiet time that must pass before a trial is
// over, and Patience the limit for one that finds no end.
constexpr double Frame = 1.0 / 50, Calm = 0.9, Patience = 20; // seconds
// Target is an offset from the start of the range, Neighbour one from the target, which puts the
// second at (-3.5, 0, 30.5).
constexpr Vec3 Target{0, 0, 30}, Neighbour{-3.5f, 0, 0.5f};

// Passing from one of these states to the other doesn't end a flight for Follow; any third state
// does.
bool IsFlying(const ProjectileFlight& flight)
{
    return flight.State() == ProjectileFlightState::AnalyticFlight ||
           flight.State() == ProjectileFlightState::PhysicalFlight;
}

} // namespace

std::vector<std::string> ListArsenal()
{
    std::vector<std::string> names;
    for (const auto& config : Assets::Current().Load<ProjectilesConfig>("Configs/Projectiles")->Configs)
        names.push_back(config->Id());
    return names;
}

std::string MeasureArsenal(ProvingGround& ground)
{
    std::string figures;
    for (const std::string& kind : ListArsenal())
    {
        // The trial goes out of scope before the next one begins, and its subscriptions with it,
        // so a shot is counted only in its own line.
        ArsenalTrial trial(ground, kind);
        while (trial.Advance())
            ;
        figures += trial.Figures();
    }
    return figures;
}

ArsenalTrial::ArsenalTrial(ProvingGround& ground, const std::string& kind)
    : ground(ground), kind(kind), config(Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/" + kind))
{
    Cindrel::SharedPools::Current().ReleaseAll(); // what the last shot has left
    Application::Current().Finish(ground.Mend());
    ground.Ammunition = kind;
    ground.Enter("Range");
    const Vec3 place = ground.StartOf("Range").Position();
    // The order counts: the shot is aimed at the first, and damage[i] belongs to targets[i].
    for (const Vec3 offset : {Target, Target + Neighbour})
        targets.emplace_back(ground.AddTarget(place + offset, AngleAxis(180, Axis::Up)));
    // 25 steps of 1/50 s make half a second.
    for (int i = 0; i < 25; i++)
        Application::Current().Step(Frame); // until all of them stand

    // Subscribed after the targets have settled, so nothing from the preparation is counted, but
    // before the shot, so none of its events is missed.
    auto& actions = ground.Get<CombatActionTracker>();
    subscriptions.push_back(actions.EntityDamageRecorded.Subscribe([this](const EntityDamageOutcome& outcome) {
        for (std::size_t i = 0; i < targets.size(); i++)
            if (targets[i]->Object().InstanceId() == outcome.Target.InstanceId)
                damage[i] += outcome.Damage.AppliedDamage;
    }));
    subscriptions.push_back(actions.VoxelDamageRecorded.Subscribe(
        [this](const VoxelDamageOutcome& outcome) { cells += outcome.DirectRemovedVoxels + outcome.CollapsedVoxels; }));
    // Each settlement overwrites the one before, which leaves the time of the last.
    subscriptions.push_back(
        actions.ActionSettled.Subscribe([this](const CombatActionSettlement&) { settled = Seconds(); }));
    subscriptions.push_back(ground.Get<VehicleFireSystem>().ShotSequenceStarted.Subscribe(
        [this](const ShotOperation& operation) { shot = operation; }));

    auto& hand = ground.Get<PlayerVehicleInputController>();
    const auto& aim = ground.Get<VehicleAimSystem>();
    const VehicleAimTargetSolution solution = aim.SolveTarget(PresentationAnchorOf(*targets[0]).Position(), 1);
    // The trajectory has to be set before the request to fire, or the shot wouldn't follow the
    // solution for the first target.
    hand.SetTrajectory(aim.CreateSnapshot(solution.Angles).Trajectory);
    hand.RequestFire();
    start = Clock::Current().Now();
}

double ArsenalTrial::Seconds() const
{
    return Clock::Current().Now() - start;
}

bool ArsenalTrial::Advance()
{
    Application::Current().Step(Frame);
    // Comes before the finger, which needs this frame's flights.
    Follow();
    if (config->PrimaryAction && !hasTapped) UseFinger();
    // The quiet time runs from whichever came later: with `settled` at 3.0 and `landed` at 3.4,
    // the trial is over after 4.3 s.
    const bool isOver = shot && shot->Completion.IsDone() && Seconds() > std::max(settled, landed) + Calm;
    return !isOver && Seconds() < Patience;
}

void ArsenalTrial::Follow()
{
    // Searched anew in each frame, because one shot may bring forth further projectiles later.
    // Looking the flight up in `ways` keeps it from being entered twice.
    for (const auto* projectile : SceneUtils::GetAllComponents<ProjectileController>(ground.Place()))
        if (const auto& flight = projectile->Flight(); flight && projectile->IsActive() && IsFlying(*flight))
            if (std::ranges::find(ways, flight, &Way::Flight) == ways.end()) ways.push_back({flight, {}});
    for (Way& way : ways)
    {
        if (way.HasEnded) continue;
        // The place is noted before the state is checked, so the one where the flight ended is
        // included.
        way.Places.push_back(way.Flight->Position());
        // Height counts from the first place seen: from 2 up to 9 makes 7.
        peak = std::max(peak, way.Places.back().y - way.Places.front().y);
        way.HasEnded = !IsFlying(*way.Flight);
        // Renewed in each frame in which a flight was still being followed, so it stays at the end
        // of the last one.
        landed = Seconds();
    }
}

/// When a bot would, or shortly before the target for what bots never do.
void ArsenalTrial::UseFinger()
{
    if (ways.empty() || ways[0].HasEnded) return;
    const Vec3 place = ways[0].Flight->Position(), goal = PresentationAnchorOf(*targets[0]).Position();
    const bool isFalling = ways[0].Flight->Velocity().y < 0;
    // Only the way along the ground counts; the height is projected out.
    const float distance = Length(ProjectOnPlane(goal - place, Axis::Up));
    const BaseProjectilePrimaryActionConfig& action = *config->PrimaryAction;
    // After the apex, falling is enough; above the target it must also be within the configured
    // distance. For any other trigger the tap comes less than 30 / 4 = 7.5 from the target.
    const bool isTime = action.BotTrigger == BotPrimaryActionTrigger::AfterApex ? isFalling
                        : action.BotTrigger == BotPrimaryActionTrigger::AboveTarget
                            ? isFalling && distance <= action.BotTriggerDistance
                            : distance < Target.z / 4;
    if (!isTime) return;
    hasTapped = true;
    // The stroke begins and ends at the same point, which makes it a tap.
    Forget(DrawAsync({.From = {0.6f, 0.3f}, .To = {0.6f, 0.3f}, .Lift = 0.06f}));
}

std::string ArsenalTrial::Figures() const
{
    // The last figure is the time of the last settlement, without the calm that Advance waits for
    // after it.
    return fmt::format(
        "{:<10}  {:.1f} s, {:.0f} m high, damage {} and {}, {} cells, {} projectiles, over after {:.1f} s\n", kind,
        landed, peak, damage[0], damage[1], cells, ways.size(), settled);
}

} // namespace KV
