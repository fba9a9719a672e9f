/*
 * Launches projectiles in a simulated ShootingRange, steps its time and compares their positions,
 * events and endings with figures that follow from the range's geometry. A test first shapes
 * range.Config and the scene with helpers such as Add, AddWall or AddPlate, then launches, because
 * the launch works with what was prepared. Time moves on only through Step and Run, so a position
 * belongs to a known number of seconds. FlightStory turns the events of one flight and its
 * Completion into a line of text, which lets a table of cases check order as well as outcome.
 */
#include "engine/core/Random.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"
#include "game/combat/projectiles/flight/ProjectileRotationNoise.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"
#include "tests/game/combat/ShootingRange.h"
#include "voxels/VoxelTypes.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/effects/PersistentVoxelFragment.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(Flights, FollowWhatIsDrawn)
{
    ShootingRange range;
    // The fixed seed gives the same forty shots each time, so the run number in a failure message
    // is enough to find the shot again.
    Random random(5);
    for (int run = 0; run < 40; run++)
    {
        const Vec3 aim = random.OnUnitSphere() * random.Range(5.f, 40.f);
        const BallisticTrajectory arc{{0, 10, 0}, aim, {0, -9.81f, 0}};
        const WindShotSnapshot wind(run % 2, random.Range(-10.f, 10.f), 40);
        range.Config->FlightSpeed = random.Range(10.f, 60.f);
        // The arc gives the shape of the path and FlightSpeed the pace along it, so seconds of
        // flight are scaled to seconds of the arc. With an aim of length 20 and a FlightSpeed of
        // 40 the factor is 2, and the first step of 0.02 s must lie at 0.04 s on the drawn arc.
        const float speed = range.Config->FlightSpeed / Length(aim);

        const auto flight = range.Launch(arc, wind);
        for (int step = 1; step <= 100; step++)
        {
            range.application.Step(0.02);
            // The distance is looked at before the state, since a shot this far out may end for
            // reasons that have nothing to do with the drawn line.
            if (Length(flight->Position()) > 90) break;
            ASSERT_EQ(flight->State(), ProjectileFlightState::AnalyticFlight) << run;
            const Vec3 drawn = WindTrajectoryEvaluator::GetPosition(arc, static_cast<float>(step * 0.02 * speed), wind);
            ASSERT_LT(Distance(flight->Position(), drawn), 0.001f) << run << ", " << step;
        }
    }
}

// The config shares ownership of the modifier, so the returned reference stays good after the
// local pointer is gone, and the caller can set its fields before the launch.
template <class Modifier>
Modifier& Add(ShootingRange& range)
{
    const auto modifier = std::make_shared<Modifier>();
    range.Config->FlightModifiers.push_back(modifier);
    return *modifier;
}

/// 15 m away, and what the projectile does when it touches it.
void AddWall(ShootingRange& range, decltype(ScriptedContactConfig::Handle) handle = {})
{
    // The box is 2 m thick around z = 16, so its near face is at 15. A projectile's centre stops
    // 0.15 m short of a face, which gives the 14.85 in the cases below.
    range.MakeBox({0, 0, 16}, {9, 9, 2});
    // Without a handler the config keeps the contact behaviour it came with, and the projectile
    // explodes at the wall.
    if (!handle) return;
    const auto contact = std::make_shared<ScriptedContactConfig>();
    contact->Handle = std::move(handle);
    range.Config->ContactBehavior = contact;
}

/// What is heard of a flight, and how it ended.
class FlightStory
{
public:
    // It can only subscribe once the flight exists, so whatever is raised inside Launch itself
    // goes unheard. The handlers capture this, so a story must stay where it was built.
    explicit FlightStory(const std::shared_ptr<ProjectileFlight>& flight) : flight(flight)
    {
        auto& projectile = *flight->Target()->Get<ProjectileController>();
        Hear(projectile.OnHomingStarted, "homing");
        Hear(projectile.OnObstacleContactStarted, "slides");
        Hear(projectile.OnObstacleContactEnded, "leaves");
        Hear(projectile.OnPhysicalFlightStarted, "falls");
        Hear(projectile.OnDetonationCommitted, "committed");
        Hear(projectile.OnExploded, "explodes");
        Hear(projectile.OnDeactivated, "lost");
    }

    // Gives the words heard so far in their order, then one last word for the state of the
    // Completion. Cancellation is asked about before Result, which is read only from a task that
    // is done and not cancelled. A result without a deactivation reason counts as "impacted",
    // whether or not there was an explosion.
    std::string Tell() const
    {
        const Task<ProjectileResolution> end = flight->Completion();
        if (!end.IsDone()) return text + "flying";
        if (end.IsCancelled()) return text + "cancelled";
        const std::optional<ProjectileDeactivationReason> reason = end.Result().DeactivationReason;
        // Indexed by the numeric value of ProjectileDeactivationReason, so the words must stand in
        // the order of that enum.
        const char* reasons[] = {"water", "bounds", "lifetime"};
        return text + (reason ? reasons[static_cast<int>(*reason)] : "impacted");
    }

private:
    void Hear(AuthoredEvent& event, const char* word)
    {
        heard.push_back(event.Subscribe([this, word] { text += std::string(word) + ' '; }));
    }

    const std::shared_ptr<ProjectileFlight> flight;
    std::string text;
    // Declared after text and therefore destroyed before it, so the subscriptions go while the
    // string they append to still exists.
    std::vector<Subscription> heard;
};

TEST(Flights, GoTheirWaysAndEndAsTheyShould)
{
    // All fly along z at 20 m/s, are looked at after a second, and have nine more to end.
    const struct
    {
        const char* What;
        std::function<void(ShootingRange& range)> Prepare;
        // Where it is after one second. The plain shot has gone 20 m along z and fallen 10 / 2 = 5
        // m. At a FlightSpeed of 40 the same second covers two seconds of the arc: 40 m along and
        // 10 * 4 / 2 = 20 m down.
        Vec3 Place;
        const char* Story;
        // Steering turns the path about the vertical and leaves the fall of 5 m alone. With the
        // rate of 3000 the turn is 45°, as 20 * cos 45° = 14.14 on both axes; with 500 it is about
        // 10°, as 20 * sin 10° = 3.47.
        Vec2 Stroke = {}; // of the player's finger
    } cases[] = {
        {"plain", [](auto&) {}, {0, -5, 20}, "lost bounds"},
        {"twice as fast as aimed", [](auto& range) { range.Config->FlightSpeed = 40; }, {0, -20, 40}, "lost bounds"},
        {"short-lived", [](auto& range) { range.Config->MaxFlightDuration = 1.5f; }, {0, -5, 20}, "lost lifetime"},
        {"spinning", [](auto& range) { Add<SpinFlightModifierConfig>(range); }, {0, -5, 20}, "lost bounds"},
        {"steered to the right",
         [](auto& range) { Add<ManualSteeringFlightModifierConfig>(range).MaxTurnRate = 3000; },
         {14.14f, -5, 14.14f},
         "lost bounds",
         {0.75f, 0}},
        {"steered a little",
         [](auto& range) { Add<ManualSteeringFlightModifierConfig>(range).MaxTurnRate = 500; },
         {3.47f, -5, 19.7f},
         "lost bounds",
         {0.75f, 0}},
        {"homing",
         [](auto& range) {
             // Longer than the first second, so the position is taken while it still flies. With
             // nobody to chase it starts homing all the same, keeps to the plain path and explodes
             // when the delay is over.
             Add<HomingFlightModifierConfig>(range).DetonationDelay = 1.5f;
             // The target overhead comes first in the list, yet the expected place lies towards
             // the second one.
             range.Targets = {range.AddTarget({0, 90, 0}), range.AddTarget({20, 0, 10})};
         },
         {4.84f, -4.03f, 13.17f},
         "homing explodes impacted"},
        {"homing after nobody",
         [](auto& range) { Add<HomingFlightModifierConfig>(range).DetonationDelay = 1.5f; },
         {0, -5, 20},
         "homing explodes impacted"},
        {"past somebody with a fuse",
         [](auto& range) {
             range.Config->ProximityFuse = {.Enabled = true, .Radius = 2};
             // The first target is never within 2 m. At 0.4 s the projectile is at (0, -0.8, 8),
             // still 2.01 m from the second; at 0.42 s it is at (0, -0.88, 8.4), 1.6 m away, and
             // goes off there.
             range.Targets = {range.AddTarget({0, 3, 19}), range.AddTarget({0, -1, 10})};
         },
         {0, -0.88f, 8.4f},
         "explodes impacted"},
        {"past somebody before the fuse is armed",
         [](auto& range) {
             // It has left the 2 m around the target before the delay is over: at 0.7 s it is at z
             // = 14 and more than 4 m away, so nothing sets it off.
             range.Config->ProximityFuse = {.Enabled = true, .Radius = 2, .ArmingDelay = 0.7f};
             range.Targets = {range.AddTarget({0, -1, 10})};
         },
         {0, -5, 20},
         "lost bounds"},
        {"into a wall", [](auto& range) { AddWall(range); }, {0, -2.76f, 14.85f}, "explodes impacted"},
        {"into water behind a wall",
         [](auto& range) {
             AddWall(range, [](auto& flight, auto&) {
                 static_cast<ProjectileFlight&>(flight).TryDeactivate(ProjectileDeactivationReason::Water);
             });
         },
         {0, -2.76f, 14.85f},
         "lost water"},
        {"bounces once",
         [](auto& range) {
             // The wall is reached at about 0.7425 s, within the step that ends at 0.76 s. The new
             // arc starts with the next step and has 0.24 s left, so z = 14.85 - 20 * 0.24 =
             // 10.05, and it falls a further 0.29 m from rest.
             AddWall(range, [](auto& flight, auto& contact) { flight.TryResumeFlight(contact.Position, {0, 0, -20}); });
         },
         {0, -3.04f, 10.05f},
         "lost bounds"},
        {"slides along the wall",
         [](auto& range) {
             // Long enough for it to be at the wall when looked at after a second, and short
             // enough to run out within the ten.
             range.Config->MaxFlightDuration = 3;
             AddWall(range, [](auto& flight, auto& contact) { flight.TryContinueAnalyticContact(contact); });
         },
         {0, -2.76f, 14.85f},
         "slides leaves lost lifetime"},
        {"falls to the foot of the wall and goes off for sure",
         [](auto& range) {
             AddWall(range, [](auto& flight, auto& contact) {
                 // The rest makes sense only for a flight that has become physical, so a refusal
                 // ends the handler here.
                 if (!flight.TryEnterPhysicalFlight({.Position = contact.Position, .LinearVelocity = {0, 0, -5}}))
                     return;
                 EXPECT_TRUE(flight.TryCommitTerminal());
                 // Once committed, a flight accepts neither a second commitment nor a new arc.
                 // Both calls are made, since the first returns false. Setting off the ending that
                 // was committed remains possible.
                 EXPECT_FALSE(flight.TryCommitTerminal() || flight.TryResumeFlight({}, {}));
                 EXPECT_TRUE(flight.TryTriggerCurrentPoseTerminal());
             });
         },
         {0, -2.76f, 14.85f},
         "falls committed explodes impacted"},
        {"lies down as something else",
         [](auto& range) { AddWall(range, [](auto& flight, auto&) { flight.FinishWithoutTerminal(); }); },
         {0, -2.76f, 14.85f},
         "impacted"},
    };

    for (const auto& [what, prepare, place, story, stroke] : cases)
    {
        SCOPED_TRACE(what);
        ShootingRange range;
        range.Config->FlightSpeed = 20;
        prepare(range);
        const auto flight = range.Launch({{}, {0, 0, 20}, {0, -10, 0}});
        const FlightStory told(flight);
        // Only the two steering cases have a modifier that makes use of this; the others pass
        // zero.
        range.Player->Input.AccumulatedAimDelta = stroke;
        range.Run(1);
        const Vec3 now = flight->Position();
        EXPECT_LT(Distance(now, place), 0.1f) << fmt::format("{} {} {}", now.x, now.y, now.z);
        range.Run(9);
        EXPECT_EQ(told.Tell(), story);
        EXPECT_FALSE(flight->Target()->Object().IsActive());
    }
}

TEST(Flights, PierceArmourAndLeaveAFifthOfWhatTheyCarryInEachPlate)
{
    const auto armour = std::make_shared<EntityDamageZoneConfig>();
    armour->PassThrough.Enabled = true;
    for (const bool isFree : {false, true})
    {
        SCOPED_TRACE(isFree);
        ShootingRange range;
        GameEntityScope& target = range.AddTarget({0, 0, 10}, [&](SceneObject& model) {
            // Measured from the target, so the plates stand at z = 10, 10.3 and 13. The first two
            // are closer together than the 0.5 m covered in a step of 0.02 s, so one step can meet
            // both.
            for (const float z : {0.f, 0.3f, 3.f})
            {
                SceneObject& plate = range.scene.Create("Plate", model);
                plate.GetTransform().SetLocalPosition({0, 0, z});
                plate.Add<BoxCollider>().SetSize({4, 4, 0.1f});
                Author(plate.Add<EntityDamageZone>(), "config", armour);
            }
        });
        range.Targets = {target};
        range.MakeBox({0, 0, 20}, {9, 9, 2});
        const auto flight =
            isFree ? range.LaunchPhysical({.LinearVelocity = {0, 1, 25}}) : range.Launch({{}, {0, 0, 25}, {}});
        range.Run(2);
        // Three plates leave 100 * 0.8 * 0.8 * 0.8 = 51.2 points.
        EXPECT_NEAR(range.Damage->RemainingDamage(), 51.2, 1e-5);
        // The plates take 20, 16 and 12.8 points. Health is a whole number and loses 48 of these
        // 48.8.
        EXPECT_EQ(target.Resolve<EntityHealth>().CurrentHealth().Value(), 52);
        EXPECT_NEAR(flight->Position().z, 18.85f, 0.2f);
        ASSERT_TRUE(flight->Completion().IsDone());
        // Three plates were hit, but they belong to one entity, which must be listed once.
        EXPECT_EQ(flight->Completion().Result().AffectedEntities, std::vector{Ref(target)});
    }
}

/// Somebody who is nothing but a plate to pierce, 10 m away.
GameEntityScope& AddPlate(ShootingRange& range)
{
    GameEntityScope& target = range.AddTarget({0, 0, 10}, [](SceneObject& model) {
        const auto armour = std::make_shared<EntityDamageZoneConfig>();
        armour->PassThrough.Enabled = true;
        model.Add<BoxCollider>().SetSize({4, 4, 0.1f});
        Author(model.Add<EntityDamageZone>(), "config", armour);
    });
    range.Targets = {target};
    return target;
}

/// A fuse may end between two steps, when the body is already behind the plate.
TEST(Flights, PierceWhatTheyHaveCrossedWhenTheirTimeIsUp)
{
    // At 25 m/s a step covers 0.5 m, so these counts run from about z = 7.5 to 12 and end on both
    // sides of the plate at 10.
    for (int steps = 15; steps < 25; steps++)
    {
        SCOPED_TRACE(steps);
        ShootingRange range;
        const GameEntityScope& target = AddPlate(range);
        const auto flight = range.LaunchPhysical({.LinearVelocity = {0, 0, 25}});
        range.Run(0.02 * steps);
        // The plate's face is at 9.95, and the projectile touches it when its centre is 0.15 m
        // before that, at 9.8.
        const bool isBehind = flight->Position().z > 9.8f;
        EXPECT_TRUE(flight->TryTriggerCurrentPoseTerminal());
        // Only piercing harms the target here, so lost health shows that the crossing was settled
        // before the ending, and full health that a plate still ahead was left alone.
        EXPECT_EQ(target.Resolve<EntityHealth>().CurrentHealth().Value() < 100, isBehind) << flight->Position().z;
    }
}

/// Nobody but its object holds a flight when its fuse ends.
TEST(Flights, OutliveTheirObjectWhilePiercingWhatTakesItAway)
{
    ShootingRange range;
    const GameEntityScope& target = AddPlate(range);
    const std::weak_ptr<ProjectileFlight> flight = range.LaunchPhysical({.LinearVelocity = {0, 0, 25}});
    // 25 m/s for 0.4 s brings it to about z = 10, past the touching point, with the plate not yet
    // settled.
    range.Run(0.4);
    int hits = 0;
    const Subscription harm = target.Resolve<EntityHealth>().CurrentHealth().Subscribe([&](int) {
        hits++;
        // Takes the object away in the midst of the piercing. The flight must keep itself alive
        // until its own call returns, which the next line looks at from inside.
        flight.lock()->Target()->Object().SetActive(false);
        EXPECT_FALSE(flight.expired());
    });
    // The temporary shared pointer dies at the end of this line, so the test owns nothing during
    // the call. Afterwards the pointer may dangle and must not be used.
    ProjectileFlight* const fused = flight.lock().get();
    EXPECT_FALSE(fused->TryTriggerCurrentPoseTerminal());
    EXPECT_EQ(hits, 1);
}

TEST(Flights, LetLooksWobbleUntilTheyEnd)
{
    TestWorld world;
    const auto profile = std::make_shared<NoiseProfile>();
    profile->OrientationNoise = {{.X = {4, 20}}};
    const Quaternion authored = AngleAxis(30, Axis::Up);
    std::vector<ProjectileRotationNoise*> all;
    for (int i = 0; i < 2; i++)
    {
        SceneObject& projectile = world.Make({});
        // The object sleeps while its noise gets a profile and a root, so both are set by the time
        // it wakes.
        projectile.SetActive(false);
        auto& noise = *all.emplace_back(&projectile.Add<ProjectileRotationNoise>());
        noise.Profile = profile;
        noise.VisualRoot = world.scene.Create("Look", projectile).GetTransform();
        noise.VisualRoot->SetLocalRotation(authored);
        projectile.SetActive(true);
        noise.Play();
    }
    // Compares only where the look points, in degrees from its authored direction. A roll about
    // the forward axis would not show.
    const auto strayOf = [&](const ProjectileRotationNoise& noise) {
        return Angle(noise.VisualRoot->LocalRotation() * Axis::Forward, authored * Axis::Forward);
    };
    float widest = 0, difference = 0;
    for (int step = 0; step < 100; step++)
    {
        world.application.Step(0.02);
        if (step == 0) EXPECT_LT(strayOf(*all[0]), 1) << "It begins gently.";
        widest = std::max(widest, strayOf(*all[0]));
        // Taken at the same moment for both, so two looks that share a profile and wobble in step
        // would give zero.
        difference = std::max(difference, std::abs(strayOf(*all[0]) - strayOf(*all[1])));
    }
    EXPECT_GT(widest, 5);
    EXPECT_LT(widest, 21);
    EXPECT_GT(difference, 2) << "Each wobbles in its own way.";

    // Two ways to end, Stop and deactivation, and both must bring back the authored rotation of
    // 30° and not the identity.
    all[0]->Stop();
    all[1]->Object().SetActive(false);
    world.Run(0.1);
    for (const ProjectileRotationNoise* noise : all)
        EXPECT_LT(strayOf(*noise), 0.01f);
}

TEST(Flights, GoOffWhereTheyHitAndStayToBeSeen)
{
    ShootingRange range;
    range.MakeBox({0, 0, 50}, {10, 10, 2});
    const auto flight = range.Launch({{}, {0, 0, 40}, {}});
    range.Run(1.3);
    EXPECT_TRUE(flight->Completion().IsDone() && flight->TrackingEnded().IsDone());
    const std::vector<ProjectileTerminalContext>& heard = range.Level.Services().Get<Bang>().Heard;
    ASSERT_EQ(heard.size(), 1u);
    // Point lies on the near face of the wall, 50 - 1 = 49, and Position is the projectile's
    // centre, 0.15 m before it.
    EXPECT_NEAR(heard[0].Contact.Point.z, 49, 0.02f);
    EXPECT_NEAR(heard[0].Contact.Position.z, 48.85f, 0.02f);
    EXPECT_EQ(heard[0].Contact.Normal, Vec3(0, 0, -1));
    // The flight is over, but its object stays active for a while after the explosion and is gone
    // three seconds later.
    EXPECT_TRUE(flight->Target()->Object().IsActive());
    range.Run(3);
    EXPECT_FALSE(flight->Target()->Object().IsActive());
}

/// It collides as a solid block, whatever shells have made of it.
TEST(Flights, GoThroughTheHoleThatAnotherHasMadeInARuin)
{
    ShootingRange range;
    Cindrel::RegisterVoxelTypes(range.types);
    SceneObject& wall = range.Make({-2, -2, 20});
    wall.SetActive(false);
    // A convex shape also closes over the air between the plates, so the later hits have to be
    // decided by the voxels.
    wall.Add<MeshCollider>().SetConvex(true);
    wall.Add<RigidBody>().SetKinematic(true);
    auto& ruin = wall.Add<Cindrel::PersistentVoxelFragment>();
    wall.GetTransform().SetLocalScale(Vec3(0.2f));
    Cindrel::VoxelGrid box(20, 20, 15); // two plates with 2 m of air between them
    // A layer along z has 20 * 20 = 400 voxels of 0.2 m. Layers 0 to 2 fill z = 20 to 20.6, layers
    // 12 to 14 fill 22.4 to 23, and those between are empty.
    for (int i = 0; i < box.NativeArray.Length(); i++)
        box.NativeArray[i] = i / 400 < 3 || i / 400 > 11 ? 0xff : 0;
    range.application.Finish(ruin.VoxelsContainer().InitializeRuntimeDataAsync(box));
    // It wakes only when its voxels are ready.
    wall.SetActive(true);

    auto& bang = range.Level.Services().Get<Bang>();
    // Each hit lies 0.15 m before a face at 20, 22.4 or 39. The sphere of 0.8 m around the hit
    // then opens the plate: from 19.85 it reaches 20.65, just beyond the first plate's back at
    // 20.6, so the next shot passes.
    for (const float expected : {19.85f, 22.25f, 38.85f})
    {
        if (expected > 30) range.MakeBox({0, 0, 40}, {9, 9, 2});
        range.Launch({{}, {0, 0, 25}, {}});
        range.Run(2);
        ASSERT_FALSE(bang.Heard.empty());
        const Vec3 hit = bang.Heard.back().Contact.Position;
        EXPECT_NEAR(hit.z, expected, 0.1f);
        (void)range.application.Finish(
            wall.Get<Cindrel::DestructibleVoxels>()->DamageAsync({.Shape = Cindrel::DamageShape::Sphere(hit, 0.8f)}));
    }
    EXPECT_EQ(bang.Heard.size(), 3u);
}

} // namespace
