/*
 * Runs hundreds of projectile flights under random interference and checks that each one ends
 * exactly once. Launching, contacts, explosions, events and finished tasks all lead back into
 * Disturb, which picks a known flight and launches, cancels, switches off, destroys or calls
 * something. The depth counter bounds this recursion. When enough flights have been launched the
 * storm turns calm, time runs on, and the counters kept for every flight are compared. Errors
 * thrown on purpose must be the only entries in the log.
 */
#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"
#include "tests/game/combat/ShootingRange.h"

#include <cstdlib>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unordered_set>

using namespace KV;

namespace
{

/// Projectiles fly, touch, sink and go off while everybody who hears of that launches others, breaks off what flies,
/// calls what has long ended, and throws. FLIGHTS=100000 lets it last as long as one likes.
class FlightStorm : public Living
{
public:
    FlightStorm(ShootingRange& range, std::uint64_t seed)
        : range(range), random(seed), current(Random::MakeCurrent(random))
    {
        Author(range.Bounds, "size", Vec3(60));
        for (const Vec3 place : {Vec3(0, -8, 0), Vec3(12, 0, 0), Vec3(-9, 3, 14)})
            range.MakeBox(place, {9, 3, 9});
        range.Targets = {range.AddTarget({8, 0, 5}), range.AddTarget({-20, 1, 8})};
        range.Config->ProximityFuse = {.Enabled = true, .Radius = 0.7f};
        range.Config->MaxFlightDuration = 1.5f;
        range.Config->FlightSpeed = 30;
        range.Config->FlightModifiers = {std::make_shared<ManualSteeringFlightModifierConfig>(),
                                         std::make_shared<HomingFlightModifierConfig>(),
                                         std::make_shared<SpiralFlightModifierConfig>()};
        const auto contact = std::make_shared<ScriptedContactConfig>();
        // This handler and the one for Bang hold a bare this, while the range outlives the storm,
        // so no flight may be left over when Run returns.
        contact->Handle = [this](IProjectileRuntime& flight, const ProjectileContact& touched) {
            Disturb();
            // One contact in three gets no answer from here.
            if (Roll(3)) CallOne(flight, touched);
        };
        range.Config->ContactBehavior = contact;
        range.Level.Services().Get<Bang>().Effect = [this](Token token) { return ExplodeAsync(std::move(token)); };
    }

    void Run(int flights)
    {
        while (launched < flights)
        {
            if (Roll(4) == 0) Disturb();
            if (Roll(5) == 0) Launch();
            range.Player->Input.AccumulatedAimDelta += Vec2(random.Range(-0.1f, 0.1f), random.Range(-0.1f, 0.1f));
            range.application.Step(0.02);
            // Leaves Run at the first failure, before later steps can bury its cause.
            ASSERT_FALSE(testing::Test::HasFailure());
        }
        // Calm stops the disturbances and the throwing, but an explosion still launches a new
        // flight one time in three. The wait therefore has to outlast several flights in a row.
        isCalm = true;
        range.Run(12);
        ExpectAllToHaveEnded();
    }

private:
    struct Known
    {
        std::shared_ptr<ProjectileFlight> Flight;
        // The counters are shared with the coroutines that raise them, so they stay valid when the
        // vector moves its elements.
        std::shared_ptr<int> Completions = std::make_shared<int>(), TrackingEnds = std::make_shared<int>();
    };

    // Gives 0 to count - 1, so count must be above 0. Used as a condition, Roll(3) is true two
    // times in three.
    int Roll(int count) { return random.Range(0, count); }

    Vec3 AnyVelocity() { return random.OnUnitSphere() * random.Range(0.f, 30.f); }

    void ThrowSometimes()
    {
        if (!isCalm && Roll(25) == 0) throw InvalidDataError("On purpose");
    }

    void Launch()
    {
        if (depth > 3) return;
        // Flights share a source until it is replaced, so one Cancel reaches many of them. Until
        // the next replacement, new flights start with a token that is already cancelled.
        if (Roll(10) == 0) source = CancellationSource();
        const Vec3 place = random.OnUnitSphere() * 5;
        std::shared_ptr<ProjectileFlight> flight;
        launched++;
        // Launching can raise events whose handlers launch again, so it counts as a level of its
        // own.
        depth++;
        if (Roll(3))
            flight = range.Launch({place, AnyVelocity(), {0, -9.81f, 0}}, {}, source.GetToken());
        else
            flight = range.LaunchPhysical({.Position = place, .LinearVelocity = AnyVelocity()}, source.GetToken());
        depth--;

        // A copy and not a reference: CountAsync may disturb, launch and so grow the vector while
        // this method is still using the entry.
        const Known known = flights.emplace_back(flight);
        Forget(CountAsync(flight->Completion(), known.Completions));
        Forget(CountAsync(flight->TrackingEnded(), known.TrackingEnds));
        if (ProjectileController* projectile = flight->Target()->Get<ProjectileController>())
            if (objects.insert(projectile).second) Listen(*projectile);
    }

    Task<> CountAsync(Task<> end, std::shared_ptr<int> count)
    {
        // The count has to rise however the task ended, since a cancelled flight must also come to
        // 1.
        co_await TaskEnd(end);
        ++*count;
        Disturb();
    }

    void Listen(ProjectileController& projectile)
    {
        for (AuthoredEvent* event :
             {&projectile.OnHomingStarted, &projectile.OnObstacleContactStarted, &projectile.OnObstacleContactEnded,
              &projectile.OnPhysicalFlightStarted, &projectile.OnDetonationCommitted, &projectile.OnExploded,
              &projectile.OnDeactivated})
            subscriptions.push_back(event->Subscribe([this] {
                // Throws before disturbing, so a handler that fails does nothing else.
                ThrowSometimes();
                Disturb();
            }));
    }

    Task<ProjectileTerminalResult> ExplodeAsync(Token token)
    {
        Disturb();
        ThrowSometimes();
        // Half of the explosions wait for 0 to 0.4 seconds, in which the token can be cancelled.
        // The throws on either side let the task fail both before and after a pause.
        if (Roll(2)) co_await Delay(Roll(5) * 0.1, token);
        ThrowSometimes();
        if (Roll(3) == 0) Launch();
        co_return ProjectileTerminalResult();
    }

    void Disturb()
    {
        if (isCalm || flights.empty() || depth > 3) return;
        depth++;
        // Holds its own pointer, because the calls below can grow the vector.
        const std::shared_ptr<ProjectileFlight> flight = flights[Roll(static_cast<int>(flights.size()))].Flight;
        // Four rolls in nine go to CallOne. The harsher acts roll again: cancelling comes up once
        // in 72 and destroying once in 360, so that most flights live long enough to meet
        // something else.
        switch (Roll(9))
        {
        case 0:
            Launch();
            break;
        case 1:
            if (Roll(8) == 0) source.Cancel();
            break;
        case 2:
            if (const Ref<Transform> target = flight->Target(); target && Roll(3) == 0)
                target->Object().SetActive(false);
            break;
        case 3:
            if (const Ref<Transform> target = flight->Target(); target && Roll(3) == 0)
                target->Get<ProjectileController>()->PushToPool();
            break;
        case 4:
            if (const Ref<Transform> target = flight->Target(); target && Roll(40) == 0) Destroy(target->Object());
            break;
        default:
            CallOne(*flight, {.Position = flight->Position(), .Velocity = AnyVelocity(), .Normal = Axis::Up});
        }
        depth--;
    }

    /// What comes from an old flight gives false and changes nothing in the one that has its object now.
    void CallOne(IProjectileRuntime& runtime, const ProjectileContact& contact)
    {
        auto& flight = static_cast<ProjectileFlight&>(runtime);
        auto* projectile = flight.Target() ? flight.Target()->Get<ProjectileController>() : nullptr;
        const std::shared_ptr<ProjectileFlight> now = projectile ? projectile->Flight() : nullptr;
        // A flight is old when its object is gone or now carries another flight. State and
        // position of that other one are taken before the call, for comparison afterwards.
        const bool isOld = now.get() != &flight;
        const ProjectileFlightState before = now ? now->State() : ProjectileFlightState::Inactive;
        const Vec3 place = now ? now->Position() : Vec3();
        const bool answer = Call(flight, contact);
        // A flight that still has its object may accept or refuse, so its answer isn't checked.
        if (!isOld) return;
        EXPECT_FALSE(answer);
        if (now) EXPECT_TRUE(now->State() == before && now->Position() == place);
    }

    bool Call(ProjectileFlight& flight, const ProjectileContact& contact)
    {
        switch (Roll(10))
        {
        case 0:
            return flight.TryDeactivate(static_cast<ProjectileDeactivationReason>(Roll(3)));
        case 1:
            return flight.TryCommitTerminal();
        case 2:
            return flight.TryTriggerContactTerminal(contact);
        case 3:
            return flight.TryTriggerCurrentPoseTerminal();
        case 4:
            return flight.TryRedirect(AnyVelocity());
        case 5:
            return flight.TryResumeFlight(contact.Position, AnyVelocity());
        case 6:
            return flight.TryEnterPhysicalFlight({.Position = contact.Position, .LinearVelocity = AnyVelocity()});
        case 7:
            return flight.TryContinueAnalyticContact(contact);
        case 8:
            // This call and FinishWithoutTerminal have no answer to pass on, and false satisfies
            // the check for old flights.
            flight.NotifyHomingStarted();
            return false;
        default:
            flight.FinishWithoutTerminal();
            return false;
        }
    }

    void ExpectAllToHaveEnded()
    {
        for (const Known& known : flights)
        {
            // Exactly 1 catches both an end that never came and one that was told twice.
            EXPECT_EQ(*known.Completions, 1);
            EXPECT_EQ(*known.TrackingEnds, 1);
            EXPECT_EQ(known.Flight->State(), ProjectileFlightState::Completed);
        }
        // Objects destroyed during the storm give an empty Ref and are skipped.
        for (const Ref<ProjectileController>& projectile : objects)
            if (projectile) EXPECT_FALSE(projectile->Object().IsActive());
    }

    ShootingRange& range;
    // Must stand before current, which is made from it and installs it as the current generator.
    // One seed thus drives the storm and whatever draws from the current generator.
    Random random;
    const Subscription current;
    CancellationSource source;
    std::vector<Known> flights;
    std::unordered_set<Ref<ProjectileController>> objects;
    std::vector<Subscription> subscriptions;
    int launched = 0, depth = 0;
    bool isCalm = false;
};

TEST(Flights, EndOnceWhateverHappens)
{
    const char* wish = std::getenv("FLIGHTS");
    LogCapture log;
    ShootingRange range;
    // A wish that isn't a number reads as 0, and then nothing is launched. The storm is destroyed
    // at the end of this statement, before the range.
    std::make_shared<FlightStorm>(range, 3)->Run(wish ? std::atoi(wish) : 500);
    for (const LogEntry& entry : log.Entries())
        EXPECT_TRUE(entry.Text.contains("On purpose")) << entry.Text;
}

} // namespace
