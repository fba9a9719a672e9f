/*
 * Puts tanks on a proving ground and plays short scenes in simulated time: driving, bots, touches,
 * shots and damage. A typical test opens a lane, acts through touches, the throttle or the tank's
 * services, lets time pass and then reads the state. The waits belong to the scene, as physics and
 * shots move on only when the application steps. Entering a lane again brings a new tank, so
 * services are fetched again after it. The figures of driving are compared as text with a recorded
 * file, and that comparison has tests of its own.
 */
#include "tests/game/rehearsal/ProvingTests.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/physics/BoxCollider.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/aim/PlayerAimInputSystem.h"
#include "game/battle/aim/PlayerTrajectoryPreviewView.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/drive/VehicleFuel.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/battle/water/WaterBody.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/entities/EntityDamageZone.h"
#include "game/combat/hazards/ExplosiveObject.h"
#include "game/combat/impacts/ImpactEffectExecutor.h"
#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/levels/bots/BotAimStrokeDriver.h"
#include "game/levels/bots/BotMovementSensor.h"
#include "game/meta/vehicles/PlayerVehiclesConfig.h"
#include "game/rehearsal/proving/BotTrials.h"
#include "game/rehearsal/proving/DriveTrials.h"
#include "game/rehearsal/proving/Figures.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelsAttachment.h"
#include "voxels/effects/PersistentVoxelFragment.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

/// From the body's middle to the last place where nothing is touched.
TEST_F(ProvingTests, OpponentsSeeHowFarTheyCanDrive)
{
    const auto config = Assets::Current().Load<BotMovementConfig>("Configs/BotMovement");
    // The sensor is made anew for each look, so nothing is remembered between them. It is asked
    // about 12 m, and an answer of 12 means that nothing stands in the way.
    const auto lookFrom = [&](const VehicleScope& tank, float direction) {
        BotMovementSensor sensor(tank.Resolve<TankController>(), *tank.Get<RigidBody>(), *config);
        return sensor.GetFreeDistance(direction, 12);
    };
    const auto look = [&](float direction) { return lookFrom(ground->Tank(), direction); };
    Open("Flat");
    EXPECT_EQ(look(1), 12);
    EXPECT_LT(look(-1), 2) << "the edge of the land";

    const Vec3 start = ground->StartOf("Flat").Position();
    SceneObject& place = ground->Place().Create("Mine");
    place.GetTransform().SetPosition(start + Vec3(0, 0.5f, 9));
    // The box is 2 m deep around a point 9 m ahead, so its near side is at 8 m. The answer is
    // smaller, because the front of the hull gets there before its middle.
    auto& trigger = place.Add<BoxCollider>();
    trigger.SetSize({2, 1, 2});
    trigger.SetTrigger(true);
    auto& mine = place.Add<ExplosiveObject>();
    EXPECT_EQ(look(1), 12) << "a barrel";
    // Only the type changes, so the type alone makes the box an obstacle.
    mine.ObjectType = ExplosiveObjectType::Mine;
    const float free = look(1);
    EXPECT_GT(free, 4);
    EXPECT_LT(free, 7);
    // Now the near side of the mine is 1 m from the body's middle, and the way on is closed while
    // the way back stays open.
    ground->Tank().Resolve<TankController>().SetPositionAndRotation(start + Vec3(0, 0, 7), {});
    Wait(0.5);
    EXPECT_EQ(look(1), 0) << "too near to go on";
    EXPECT_GT(look(-1), 4) << "but not to go back";

    Open("Pool");
    EXPECT_LT(look(1), 12) << "water";

    Open("Flat");
    // The enemy stands 4 m beside the line and still ends the way, about 6 m before the tank is
    // level with him: 11 - 6 = 5.
    const VehicleScope& enemy = ground->AddTarget(start + Vec3(4, 0, 11), {});
    Wait(0.5);
    EXPECT_NEAR(look(1), 5, 0.3) << "an enemy";
    // Both targets are on one side. The first looks back from 30 m to 18 m and so past the second
    // at 22 m, which doesn't stop it.
    enemy.Resolve<TankController>().SetPositionAndRotation(start + Vec3(0, 0, 30), {});
    ground->AddTarget(start + Vec3(4, 0, 22), {});
    Wait(0.5);
    EXPECT_EQ(lookFrom(enemy, -1), 12) << "past a friend";
}

/// Whichever wheels touch its wall. With some of them beyond the edge it mustn't fall again either.
TEST_F(ProvingTests, GetsUpBesideACraterAndStaysUp)
{
    const struct
    {
        const char* Vehicle;
        Vec3 Crater; // from the tank
        float Radius;
    } cases[] = {{"Scout", {1.6f, 0, 0.5f}, 1.5f}, {"Titan", {2, 0, 0.5f}, 2.5f}, {"Wombat", {2.8f, 0, 0}, 3}};

    // The ground is made here and not by Open, as the vehicle has to be chosen before the lane is
    // entered.
    ground = std::make_shared<ProvingGround>();
    for (const auto& [vehicle, crater, radius] : cases)
    {
        ground->Vehicle = vehicle;
        ground->Enter("Flat");
        Wait(1);
        application.Finish(ground->Blast(Body().Position() + crater, radius));
        // The fall and the getting up may take these 5 s and aren't judged. The largest lean of
        // the 10 s after them is, so a second fall at any moment of those fails the test.
        Wait(5);
        float lean = 0;
        for (int frame = 0; frame < 10 / Frame; frame++)
        {
            application.Step(Frame);
            lean = std::max(lean, Angle(Body().Rotation() * Axis::Up, Axis::Up));
        }
        EXPECT_LT(lean, 60) << vehicle;
        // The next vehicle enters the same lane and mustn't find this crater.
        application.Finish(ground->Mend());
    }
}

/// There is no steering: whoever rolls past an enemy, or out of his reach, would never hit him again.
TEST_F(ProvingTests, NobodyDrivesPastAnEnemyOrOutOfHisReach)
{
    // Ahead of him the tank stops some 5 to 6 m short: 14 m less a way of 7.9 to 9.5 m. Behind him
    // it can't go on, only back. From 57 m it may retreat by 2.9 to 4.5 m, so his reach ends at
    // about 60 m. A wreck holds nobody.
    const struct
    {
        const char* What;
        float Enemy, Throttle; // the enemy stands so many metres ahead, and 3 m beside the line
        float Least, Most;     // metres that the tank drives in 5 s
        bool IsAlive = true;
    } cases[] = {
        {"towards him", 14, 1, 7.9f, 9.5f},
        {"on, when thrown past him", -2, 1, 0, 0.1f},
        {"back, when thrown past him", -2, -1, 10, 16},
        {"out of his reach", 57, -1, 2.9f, 4.5f},
        {"back into his reach", 70, 1, 10, 16},
        {"past his wreck", 5, 1, 10, 16, false},
    };

    Open("Flat");
    const Vec3 start = ground->StartOf("Flat").Position() + Vec3(0, 0, 20);
    VehicleScope& enemy = ground->AddTarget(start, {});
    enemy.Get<RigidBody>()->SetKinematic(true); // also where there is no land
    for (const auto& [what, ahead, throttle, least, most, isAlive] : cases)
    {
        SCOPED_TRACE(what);
        // Both tanks are put in place again for each case. Nothing revives the enemy, so the case
        // with the wreck has to be the last.
        ground->Get<TankController>().SetPositionAndRotation(start, {});
        enemy.Resolve<TankController>().SetPositionAndRotation(start + Vec3(3, 0, ahead), {});
        if (!isAlive) enemy.Resolve<EntityDamageSystem>().ApplyDamage(100, {});
        Wait(0.5);
        const auto& fuel = ground->Get<VehicleFuel>().CurrentFuel();
        // A copy, because `fuel` refers to the value that falls during the drive.
        const float full = fuel.Value();
        Drive(throttle);
        Wait(5);
        Drive(0);
        // The tank rolls to a stop before its way is measured.
        Wait(1);
        const float way = std::abs(Body().Position().z - start.z);
        EXPECT_GE(way, least);
        EXPECT_LE(way, most);
        // Fuel may cost at most half of the metres driven. A tank that is held back with the
        // throttle open drives 0.1 m at most and so may burn only 0.05.
        EXPECT_LE(full - fuel.Value(), way / 2) << "it pays for nothing";
    }
}

/// A look, strokes that go too far or aside, pauses, and the last one exactly on the aim.
TEST_F(ProvingTests, OpponentsDragTheirBarrelsInStrokes)
{
    const BotAimStrokeDriver driver(Open("Flat").Get<VehicleAimSystem>());
    const VehicleAimAngles from{20, 0}, target{45, 12};
    // Each range has equal ends, which leaves nothing to chance: half a second of looking, then
    // three strokes. With a coverage of 1.2 the first one goes from 20 degrees of pitch by 1.2 *
    // 25 = 30 to 50, beyond the target's 45.
    BotAimStyleSettings style;
    style.ReactionDelay = {0.5f, 0.5f};
    style.StrokeCount = {3, 3};
    style.StrokeCoverage = {1.2f, 1.2f};
    style.StrokeError = {};
    style.SingleAxisChance = 0;
    std::vector<VehicleAimAngles> way;
    const auto note = [&](const VehicleAimAngles& angles) { way.push_back(angles); };

    const Task<bool> aim = driver.AimAsync(from, target, style, note, {});
    Wait(0.4);
    EXPECT_TRUE(way.empty()) << "it looks first";
    Wait(4);
    ASSERT_TRUE(aim.IsDone() && aim.Result());
    // The first angles noted are those it started from, and the last are exactly the target, not
    // merely near it.
    EXPECT_EQ(way.front(), from);
    EXPECT_EQ(way.back(), target);
    EXPECT_NEAR(std::ranges::max(way, {}, &VehicleAimAngles::Pitch).Pitch, 50, 0.1) << "too far, and back";

    way.clear();
    CancellationSource turn;
    const Task<bool> second = driver.AimAsync(from, target, style, note, turn.GetToken());
    // The look takes 0.5 s, so the cancellation falls into the first stroke. The task then ends at
    // once with false and makes no jump to the target.
    Wait(0.6);
    turn.Cancel();
    ASSERT_TRUE(second.IsDone());
    EXPECT_FALSE(second.Result());
    EXPECT_NE(way.back(), target) << "the barrel stays where it is";
}

/// A flat shot would end at the wall. Under the roof no other one gets out either.
TEST_F(ProvingTests, OpponentsFindAWayForTheirShots)
{
    const Transform& start = Open("Range").StartOf("Range").GetTransform();
    const auto at = [&](float way) { return start.Position() + start.Forward() * way; };
    // The height is that of the box's middle. The wall is 16 m high around the level of the start,
    // so 8 m of it stand above that level.
    const auto build = [&](const char* name, float way, float height, Vec3 size) {
        SceneObject& part = ground->Place().Create(name);
        part.GetTransform().SetPosition(at(way) + Axis::Up * height);
        part.Add<BoxCollider>().SetSize(size);
    };
    const auto shoot = [&] {
        return MeasureBot(*ground, std::make_shared<BotDifficultyConfig>("Marksman"), 4).FirstShots;
    };
    // Lets one opponent take a single turn from the given place and returns the pitch at which its
    // barrel ends. It is removed afterwards, so that it doesn't stand in the way of the next one.
    const auto getPitchFrom = [&](float way) {
        const auto difficulty = std::make_shared<BotDifficultyConfig>("Marksman");
        // Without a distance to move it has to shoot from where it was put.
        difficulty->MovementDistance = {};
        VehicleScope& opponent = AddOpponent(*ground, difficulty);
        auto& tank = opponent.Resolve<TankController>();
        tank.SetPositionAndRotation(at(way), tank.GetTransform().Rotation());
        Wait(0.5);
        // The opponent's input is switched on by hand, since the turn is started here directly.
        opponent.Resolve<BotVehicleInputController>().IsActive().Set(true);
        application.Finish(opponent.Resolve<IOpponentTurnController>().ExecuteTurnAsync(ground->Tank(), {}));
        const float pitch = opponent.Resolve<VehicleAimSystem>().CurrentAngles().Pitch;
        opponent.Dispose();
        return pitch;
    };
    build("Wall", 9, 0, {30, 16, 1});
    EXPECT_GE(shoot(), 75) << "over the wall";
    // The tank is at 4.7 m and the opponent at 14 m, with the wall at 9 m between them, so they
    // are only 9.3 m apart. A pitch below 45 degrees means that the flat shot was chosen.
    ground->Get<TankController>().SetPositionAndRotation(at(4.7f), start.Rotation());
    EXPECT_LT(getPitchFrom(14), 45) << "through the wall: so near, the steepest shots fly too far";

    // The roof covers the places from 25.5 to 29.5 m at a height of about 5 m. An opponent that is
    // free to move can leave it.
    build("Roof", 27.5f, 5, {4, 1, 4});
    EXPECT_GE(shoot(), 75) << "from another place";
    // The two walls rise 3 m above the level of the start, at 26 and 34 m, and close in an
    // opponent at 30 m from both sides. That leaves it the steep shot.
    build("Pit", 26, 0, {30, 6, 1});
    build("Pit", 34, 0, {30, 6, 1});
    EXPECT_GT(getPitchFrom(30), 45) << "through the roof, which breaks first";
}

/// From further away it would go for whoever is nearest, or mend the worst shot.
TEST_F(ProvingTests, OpponentsTapForAHornetAboveTheirTarget)
{
    const Transform& start = Open("Range").StartOf("Range").GetTransform();
    ground->AddTarget(start.Position() + start.Forward() * 20 + start.Right() * 4, start.Rotation());
    // Tells whether one turn with the given sideways spread hurts the tank. Both ends of the
    // spread are equal, so the error is exactly the one asked for.
    const auto hits = [&](float spread) {
        const auto difficulty = std::make_shared<BotDifficultyConfig>("Marksman");
        difficulty->ShotPhases = {{.ShotConfigs = {{.LateralSpread = {spread, spread}}}}};
        VehicleScope& opponent = AddOpponent(*ground, difficulty, "Hornet");
        Wait(0.5);
        opponent.Resolve<BotVehicleInputController>().IsActive().Set(true);
        // The projectile has an input of its own, which has to be on as well as the tank's.
        opponent.Resolve<IProjectileInputController>().IsActive().Set(true);
        const auto turn = opponent.Resolve<IOpponentTurnController>().ExecuteTurnAsync(ground->Tank(), {});
        application.Finish(turn);
        // The turn can be over while the shot still flies. Its completion has to settle before the
        // health is read.
        application.Finish(Settle(turn.Result()->Completion));
        opponent.Dispose();
        auto& health = ground->Get<EntityHealth>();
        const bool isHurt = health.CurrentHealth().Value() < health.MaxHealth().Value();
        // The damage is undone after it has been noted, so that the next call starts from full
        // health and can't mistake old harm for new.
        health.Heal(health.MaxHealth().Value());
        return isHurt;
    };
    EXPECT_TRUE(hits(0)) << "a friend stands near its way";
    EXPECT_FALSE(hits(10)) << "aimed some metres beside the target";
}

TEST_F(ProvingTests, AimsWithShortTouchesAndFiresWithLongOnes)
{
    using enum TouchEvent::Kind;

    // Whether a stroke aims depends on where it began, and whether it fires on how long the finger
    // rests and how it ends. After 0.1 s the lift fires nothing and after 0.5 s it does, unless
    // the system takes the touch. A finger from a drive button doesn't aim even when it gets to
    // the free area.
    const struct
    {
        const char* What;
        Vec2 From, To;
        double Rest; // before the finger lifts
        TouchEvent::Kind End;
        bool Aims, Fires;
    } cases[] = {
        {"a short stroke", Free, Free + Vec2(60, 60), 0.1, Up, true, false},
        {"a long one", Free, Free + Vec2(60, 60), 0.5, Up, true, true},
        {"one that the system takes", Free, Free + Vec2(60, 60), 0.5, Canceled, true, false},
        {"one that begins on a drive button", ForwardButton, Free, 0.5, Up, false, false},
    };

    Open("Flat");
    for (const auto& c : cases)
    {
        // The cases share one tank, so each compares with the angles just before its own touch.
        const VehicleAimAngles before = ground->Get<VehicleAimSystem>().CurrentAngles();
        Touch(Down, c.From);
        Slide(c.From, c.To);
        const VehicleAimAngles after = ground->Get<VehicleAimSystem>().CurrentAngles();
        EXPECT_EQ(after.Yaw > before.Yaw && after.Pitch > before.Pitch, c.Aims) << c.What;
        EXPECT_EQ(ground->Get<PlayerAimState>().IsPreviewActive().Value(), c.Aims) << c.What;
        Wait(c.Rest);
        Touch(c.End, c.To);
        EXPECT_EQ(ground->Get<VehicleFireSystem>().CurrentShot().has_value(), c.Fires) << c.What;
        // A shot needs time to end and give the aim back before the next case. Without one a short
        // pause is enough.
        Wait(c.Fires ? 5 : 0.1);
    }
}

/// No finger lifts without a tremble, but who still draws means it.
TEST_F(ProvingTests, TakesBackWhatAFingerDoesWhileItLifts)
{
    using enum TouchEvent::Kind;

    // The last move counts if it is long or if the finger stays after it. So 9 pixels at the
    // moment of lifting are dropped, while 45 at that moment, or 9 followed by 0.1 s of rest, are
    // kept.
    const struct
    {
        const char* What;
        float Way;   // in pixels, at the end
        double Rest; // then
        bool Counts;
    } cases[] = {
        {"a tremble", 9, 0, false},
        {"a stroke", 45, 0, true},
        {"a small correction", 9, 0.1, true},
    };

    Open("Flat");
    for (const auto& [what, way, rest, counts] : cases)
    {
        // Each case fires, so each needs a new tank.
        ground->Enter("Flat");
        const auto& aim = ground->Get<VehicleAimSystem>();
        Touch(Down, Free);
        Slide(Free, Free + Vec2(60, 60));
        Wait(0.5);
        const VehicleAimAngles before = aim.CurrentAngles();
        Touch(Moved, Free + Vec2(60 + way, 60));
        // The barrel follows even a tremble at first. Only the lift decides whether that move is
        // taken back.
        EXPECT_GT(aim.CurrentAngles().Yaw, before.Yaw + 0.5f) << what;
        Wait(rest);
        Touch(Up, Free + Vec2(60 + way, 60));
        ASSERT_TRUE(ground->Get<VehicleFireSystem>().CurrentShot()) << what;
        // The angles are those of the shot, as the barrel itself turns back after firing.
        EXPECT_EQ(ground->Get<PlayerAimState>().LastShot().Value().Angles.Yaw > before.Yaw + 0.5f, counts) << what;
    }
}

TEST_F(ProvingTests, FiresOnlyWhatIsAllowed)
{
    using enum TouchEvent::Kind;
    using enum PlayerAimRejectionResponse;

    // The response matters only when no shot comes of the touch. It also applies to a touch that
    // the rule would accept but that was too short, as the third case shows.
    const struct
    {
        const char* What;
        bool IsAccepted;
        PlayerAimRejectionResponse Response;
        double Rest;
        bool Fires, KeepsAim;
    } cases[] = {
        {"refused", false, KeepAim, 0.5, false, true},
        {"refused and taken back", false, RestoreTurnStartAim, 0.5, false, false},
        {"too short, and taken back for that", true, RestoreTurnStartAim, 0, false, false},
        {"accepted", true, RestoreTurnStartAim, 0.5, true, true},
    };

    Open("Flat");
    for (const auto& [what, isAccepted, response, rest, fires, keepsAim] : cases)
    {
        ground->Enter("Flat");
        // `rule` holds the constraint for this one case. The answer is copied into the lambda, so
        // the rule refers to nothing in the loop.
        const Subscription rule = ground->Get<PlayerAimInputSystem>().AddShotConstraint(
            [accepts = isAccepted](const VehicleAimSnapshot&) { return accepts; }, response);
        const VehicleAimAngles before = ground->Get<VehicleAimSystem>().CurrentAngles();
        Touch(Down, Free);
        Slide(Free, Free + Vec2(60, 60));
        Wait(rest);
        Touch(Up, Free + Vec2(60, 60));
        EXPECT_EQ(ground->Get<VehicleFireSystem>().CurrentShot().has_value(), fires) << what;
        EXPECT_EQ(ground->Get<VehicleAimSystem>().CurrentAngles().Yaw > before.Yaw + 0.5f, keepsAim) << what;
    }
}

TEST_F(ProvingTests, FiresWhateverTheDisplaysDo)
{
    using enum TouchEvent::Kind;
    Open("Flat");
    const auto& state = ground->Get<PlayerAimState>();
    // All four values of the aim that a display would watch get an observer that throws. None of
    // them may keep the touch from being handled to its end, the shot and the hidden preview
    // included.
    const auto fail = [] { throw Error("A display is broken."); };
    const Subscription displays[] = {state.Current().Subscribe(fail), state.IsArmed().Subscribe(fail),
                                     state.IsPreviewActive().Subscribe(fail),
                                     state.ShotPreparationProgress().Subscribe(fail)};
    // The capture begins after the subscriptions, so an error thrown while subscribing can't
    // satisfy the last check.
    const LogCapture log;
    Touch(Down, Free);
    Slide(Free, Free + Vec2(60, 60));
    Wait(0.5);
    Touch(Up, Free + Vec2(60, 60));
    EXPECT_TRUE(ground->Get<VehicleFireSystem>().CurrentShot());
    EXPECT_FALSE(state.IsPreviewActive().Value());
    EXPECT_TRUE(log.Contains("A display is broken."));
}

TEST_F(ProvingTests, AimsWithoutAProjectileButFiresNothing)
{
    using enum TouchEvent::Kind;
    Open("Flat");
    // An empty setup leaves no projectile. The barrel still turns, but without one there is no
    // trajectory, and SolveTarget answers that there is no solution instead of failing.
    ground->Get<Armament>().ApplySetup({});
    const auto& aim = ground->Get<VehicleAimSystem>();
    Touch(Down, Free);
    Slide(Free, Free + Vec2(60, 60));
    Wait(0.5);
    EXPECT_GT(aim.CurrentAngles().Yaw, 1);
    EXPECT_FALSE(aim.CurrentSolution());
    EXPECT_FALSE(aim.SolveTarget({0, 0, 20}, 1).HasSolution);
    Touch(Up, Free + Vec2(60, 60));
    EXPECT_FALSE(ground->Get<VehicleFireSystem>().CurrentShot());
}

TEST_F(ProvingTests, TurnsTheBarrelInTheFrameOfTheFingerAndBackAfterTheShot)
{
    using enum TouchEvent::Kind;
    Open("Flat");
    const auto& aim = ground->Get<VehicleAimSystem>();
    Touch(Down, Free);
    Touch(Moved, Free + Vec2(10, 0)); // only shows that the finger slides
    // The finger goes on from 20 to 70 pixels in steps of 10. No Wait stands between a move and
    // the reading, so a barrel that lagged behind would fail here.
    for (int i = 2; i < 8; i++)
    {
        const float before = aim.CurrentAngles().Yaw;
        Touch(Moved, Free + Vec2(10, 0) * static_cast<float>(i));
        EXPECT_GT(aim.CurrentAngles().Yaw, before + 0.5f) << i;
    }
    Wait(0.5);
    const float fired = aim.CurrentAngles().Yaw;
    Touch(Up, Free + Vec2(70, 0));
    ASSERT_TRUE(ground->Get<VehicleFireSystem>().CurrentShot());
    Wait(0.1);
    // It turns back gradually: 0.1 s after the shot about 6 degrees are done, so from 30 it would
    // be near 24. A jump straight to the end fails this check.
    EXPECT_NEAR(aim.CurrentAngles().Yaw, fired - 6, 1.5f);
    Wait(1);
    // The barrel comes to rest at a yaw of 0 and a pitch of 5, not at the angles of the shot.
    EXPECT_NEAR(aim.CurrentAngles().Yaw, 0, 0.001f);
    EXPECT_NEAR(aim.CurrentAngles().Pitch, 5, 0.001f);
}

TEST_F(ProvingTests, FiresAgainWhenAShotCouldntStart)
{
    using enum TouchEvent::Kind;
    Open("Flat");
    // Makes one complete touch, held long enough to fire, and tells whether a shot is under way.
    // The last 0.1 s let the launch begin or fail before that is read.
    const auto fire = [this] {
        Touch(Down, Free);
        Slide(Free, Free + Vec2(0, 60));
        Wait(0.6);
        Touch(Up, Free + Vec2(0, 60));
        Wait(0.1);
        return ground->Get<VehicleFireSystem>().CurrentShot().has_value();
    };
    ProjectileConfig& shell = *ground->Get<Armament>().Selected().Value()->Config;
    // Changes the config of the selected projectile in place and keeps its count. With no shots to
    // fire the launch fails with an error, which has to reach the log and not the test.
    const int count = std::exchange(shell.ShotsCount, 0);
    {
        const LogCapture log;
        EXPECT_FALSE(fire());
        EXPECT_TRUE(log.Contains("out of the range"));
    }
    // With the count restored the same tank has to fire. If the failed launch had left the fire
    // system busy, this second touch would fail too.
    shell.ShotsCount = count;
    EXPECT_TRUE(fire());
}

/// Also after one that flies past the end of the lane.
TEST_F(ProvingTests, AimsAgainSoonAfterEachShot)
{
    Open("Flat");
    for (const float pitch : {15.f, 45.f, 80.f})
    {
        ground->Enter("Flat");
        auto& hand = ground->Get<PlayerVehicleInputController>();
        // Goes past the touches: the input controller gets the trajectory for this pitch and is
        // asked to fire it.
        hand.SetTrajectory(ground->Get<VehicleAimSystem>().CreateSnapshot({pitch, 0}).Trajectory);
        hand.RequestFire();
        Wait(0.1);
        EXPECT_FALSE(hand.IsActive().Value()) << pitch;
        // Together with the 0.1 s before it this makes 8 s, within which the player must have the
        // aim back, whether the shell flew flat or steeply.
        Wait(7.9);
        EXPECT_TRUE(hand.IsActive().Value()) << pitch;
    }
}

TEST_F(ProvingTests, HoldsTheBarrelStillWhileTheHullRocks)
{
    Open("Rough");
    Drive(1);
    const Transform& muzzle = ground->Get<WeaponController>().TrajectoryRoot();
    // A copy of the direction before the drive, while `muzzle` refers to the transform that goes
    // on moving.
    const Vec3 direction = muzzle.Forward();
    float rocked = 0;
    for (int i = 0; i < 400; i++)
    {
        application.Step(1.0 / 60); // never with the physics
        rocked = std::max(rocked, Angle(ground->Tank().GetTransform().Up(), Axis::Up));
        EXPECT_LT(Angle(muzzle.Forward(), direction), 0.05f) << i;
    }
    // Proves that the lane rocked the hull at all. On level ground the check of the barrel would
    // pass without showing anything.
    EXPECT_GT(rocked, 10);
}

/// Or a shot would go off at home.
TEST_F(ProvingTests, FiresFromOutsideOfEachVehicle)
{
    ground = std::make_shared<ProvingGround>();
    for (const auto& vehicle : Assets::Current().Load<PlayerVehiclesConfig>("Configs/PlayerVehicles")->Configs)
    {
        ground->Vehicle = vehicle->Id();
        ground->Enter("Flat");
        Wait(0.5);
        std::vector<Collider*> colliders;
        ground->Tank().Object().GetAllInChildren<Collider>(colliders);
        // Only colliders that belong to the tank's own body are kept.
        std::erase_if(colliders, [this](const Collider* part) { return part->Body().Get() != &Body(); });
        auto& weapon = ground->Get<WeaponController>();
        const auto& limits = ground->Get<ShootingConfig>();
        // Both loops start at the lower limit of the vehicle's own config, so the range tested
        // follows that config.
        for (float yaw = limits.YawLimit.Min(); yaw <= limits.YawLimit.Max(); yaw += 15)
            for (float pitch = limits.PitchLimit.Min(); pitch <= limits.PitchLimit.Max(); pitch += 10)
            {
                // A positive turn about the right axis lowers the barrel, hence the minus before
                // the pitch.
                weapon.Align(AngleAxis(yaw, Axis::Up) * AngleAxis(-pitch, Axis::Right) * Axis::Forward);
                for (const Ref<Transform>& muzzle : weapon.FirePoints())
                    for (const Collider* collider : colliders)
                        EXPECT_GT(Distance(collider->ClosestPoint(muzzle->Position()), muzzle->Position()), 0.05f)
                            << vehicle->Id() << ": " << collider->Object().Name() << " at " << yaw << ", " << pitch;
            }
    }
}

/// Barrels pass through both.
TEST_F(ProvingTests, FiresIntoTheGroundAndPastFences)
{
    ground = std::make_shared<ProvingGround>();
    const Vec3 start = ground->StartOf("Flat").Position();
    // Fires one shot from a new tank on mended land and returns the last place where the
    // projectile was seen, relative to the start of the lane. Mending comes first, because an
    // earlier shot into the ground would change where this one ends.
    const auto fire = [&](const std::string& vehicle, float pitch) {
        application.Finish(ground->Mend());
        ground->Vehicle = vehicle;
        ground->Enter("Flat");
        Wait(0.5);
        auto& hand = ground->Get<PlayerVehicleInputController>();
        hand.SetTrajectory(ground->Get<VehicleAimSystem>().CreateSnapshot({pitch, 0}).Trajectory);
        hand.RequestFire();
        // The wait for the shot is set up before the next frame runs, so the shot that starts in
        // that frame is the one it gets.
        const Task<ShotOperation> shot = ground->Get<VehicleFireSystem>().WaitForNextShotAsync({});
        Wait(Frame);
        const Ref<Transform> seen = shot.Result().Tracking.Result().Target;
        Vec3 end;
        // `seen` becomes empty when the projectile is gone. The position is therefore read in
        // every frame before that, and the last one read remains.
        for (; seen; Wait(Frame))
            end = seen->Position() - start;
        return end;
    };
    for (const auto& vehicle : Assets::Current().Load<PlayerVehiclesConfig>("Configs/PlayerVehicles")->Configs)
        EXPECT_NEAR(fire(vehicle->Id(), -80).y, 0, 0.1f) << vehicle->Id();

    // Set before the call, as `fire` enters the lane with it. The shell is put back for the shot
    // at the fence.
    ground->Ammunition = "Grenade";
    EXPECT_GT(fire("Wombat", -40).z, 4) << "it has bounced back from its own tank";
    ground->Ammunition = "Shell";

    SceneObject& fence = ground->Place().Create("Fence");
    // The fence is 1.4 m from the start, so near that the barrel reaches through it. A shell that
    // began at the tank's side of it would end before 2 m.
    fence.GetTransform().SetPosition(start + Vec3(0, 0, 1.4f));
    fence.Add<BoxCollider>().SetSize({4, 2, 0.1f});
    EXPECT_GT(fire("Scout", -30).z, 2);
}

/// How many percent of the shells meet the tank that fly into its picture, as seen along `direction`.
int MeasureHits(const VehicleScope& tank, Vec3 direction)
{
    // Lays a grid of 0.1 m across the line of sight and sends one shell through each of its dots
    // that shows a part of the tank. The tank needs at least one filled cell, since the hits are
    // divided by the number of dots.
    constexpr float grain = 0.1f, away = 10, shellRadius = 0.15f;
    // Turns the world so that `direction` becomes the depth. The x and y that remain tell the dot.
    const Quaternion view = Inverse(LookRotation(direction, Axis::Up));
    std::map<std::pair<int, int>, Vec3> picture; // a cell behind each of its dots
    std::vector<Cindrel::VoxelsContainer*> parts;
    tank.Object().GetAllInChildren<Cindrel::VoxelsContainer>(parts);
    for (const Cindrel::VoxelsContainer* part : parts)
        for (int z = 0; z < part->Data.Size().z; z++)
            for (int y = 0; y < part->Data.Size().y; y++)
                for (int x = 0; x < part->Data.Size().x; x++)
                    if (part->Data(x, y, z))
                    {
                        // Half a cell is added to get from its corner to its middle.
                        const Vec3 cell = part->GetTransform().ToWorldPoint(Vec3(x, y, z) + Vec3(0.5f));
                        const Vec3 seen = view * cell / grain;
                        // The first cell found for a dot is kept and later ones are ignored, so a
                        // thick part of the tank doesn't weigh more than a thin one. Which cell it
                        // is hardly matters, as they lie behind each other.
                        picture.emplace(std::pair(ToInt32(seen.x), ToInt32(seen.y)), cell);
                    }
    const int layer = Assets::Current().Load<SceneObject>("Projectiles/Shell")->Layer();
    // Looks only at the layers that a real shell meets.
    const LookFor solid{Physics::Current().LayersMet(layer)};
    int met = 0;
    std::vector<Hit> hits;
    for (const auto& [dot, cell] : picture)
    {
        // The sphere starts 10 m before the cell and ends 10 m behind it. All hits on the way are
        // looked through, so something in front of the tank doesn't hide it.
        Physics::Current().SphereCastAll(cell - direction * away, shellRadius, direction, 2 * away, solid, hits);
        met += std::ranges::any_of(
            hits, [&](const Hit& hit) { return hit.Collider->Object().GetInParents<VehicleScope>() == &tank; });
    }
    // Whole percent, rounded down: 899 of 1000 give 89, which is too few for a limit of 90.
    return met * 100 / static_cast<int>(picture.size());
}

TEST_F(ProvingTests, HitsWhatOneSeesOfEachVehicle)
{
    ground = std::make_shared<ProvingGround>();
    for (const auto& vehicle : Assets::Current().Load<PlayerVehiclesConfig>("Configs/PlayerVehicles")->Configs)
    {
        ground->Vehicle = vehicle->Id();
        ground->Enter("Flat");
        Wait(1);
        // Four pitches and eight yaws make 32 views of each vehicle, from level to steeply from
        // above.
        for (const float pitch : {0.f, 20.f, 40.f, 60.f})
            for (float yaw = 0; yaw < 360; yaw += 45)
            {
                const Vec3 way = AngleAxis(yaw, Axis::Up) * AngleAxis(pitch, Axis::Right) * Axis::Forward;
                EXPECT_GE(MeasureHits(ground->Tank(), way), 90) << vehicle->Id() << " at " << yaw << ", " << pitch;
            }
    }
}

/// After some hits at its middle, and not before the first.
TEST_F(ProvingTests, PlatesOfArmourComeOff)
{
    const auto shell = Assets::Current().Load<ProjectileConfig>("Configs/Projectiles/Shell");
    // A copy, so that taking away the force doesn't change the shell's config. The cast throws if
    // the shell ends in some other way than this explosion.
    ProjectileDamageConfig blow = dynamic_cast<DamageExplosionTerminalEffectConfig&>(*shell->TerminalEffect).Damage;
    // Without force the blows don't push the tank about between the hits.
    blow.Force = 0;
    ground = std::make_shared<ProvingGround>();
    for (const char* vehicle : {"Scout", "Gemini", "Wombat", "Titan"})
    {
        ground->Vehicle = vehicle;
        ground->Enter("Flat");
        Wait(0.5);
        std::vector<EntityDamageZone*> zones;
        ground->Tank().Object().GetAllInChildren<EntityDamageZone>(zones);
        // Only zones with an attachment of voxels can come off. The check after this keeps the
        // test from passing on a vehicle where none are found.
        std::erase_if(zones, [](const EntityDamageZone* zone) { return !zone->Get<Cindrel::VoxelsAttachment>(); });
        EXPECT_FALSE(zones.empty()) << vehicle;
        for (EntityDamageZone* zone : zones)
        {
            // Also shows that the blows on the plates before it haven't taken this one along.
            EXPECT_FALSE(zone->IsDetached()) << vehicle << ", " << zone->Name();
            const Ref<Collider>& plate = zone->Colliders().front();
            // Five hits are the most a plate may bear, and the loop ends with the hit that takes
            // it off.
            for (int hits = 0; hits < 5 && !zone->IsDetached(); hits++)
            {
                // The blow is put at the middle of the plate, and its mask has only the plate's
                // own layer.
                ground->Get<ImpactEffectExecutor>().Execute({.Point = plate->Bounds().Center(),
                                                             .DirectHitCollider = plate,
                                                             .HitMask = LayerMask::Of({plate->Object().Layer()}),
                                                             .Settings = blow,
                                                             .Damage = ImpactDamage(30)});
                // Gives back the damage of one hit, so that the tank outlives the blows on all of
                // its plates.
                ground->Get<EntityHealth>().Heal(30);
                Wait(0.2);
            }
            EXPECT_TRUE(zone->IsDetached() && !plate->IsActive()) << vehicle << ", " << zone->Name();
        }
    }
}

/// From the nearest place on a drawn line.
float DistanceTo(const std::vector<Vec3>& line, Vec3 point)
{
    // Begins with the first point, so the line mustn't be empty, but a single point is enough.
    float least = Distance(line.front(), point);
    for (std::size_t i = 1; i < line.size(); i++)
    {
        const Vec3 way = line[i] - line[i - 1];
        // The nearest place as a share of the piece, kept between its two ends. From (0, 0, 0) to
        // (0, 0, 10) the point (0, 3, 4) gives 40 / 100 = 0.4, and thus a distance of 3. The small
        // lower bound prevents a division by zero where two points coincide.
        const float part = Clamp01(Dot(point - line[i - 1], way) / std::max(SquaredLength(way), 1e-9f));
        least = std::min(least, Distance(line[i - 1] + way * part, point));
    }
    return least;
}

TEST_F(ProvingTests, HitsEveryTargetInRangeHoweverItStandsInAnyWind)
{
    // A fixed seed makes each run try the same poses and targets. The generator goes on from one
    // wind to the next, so each wind gets different ones.
    Random random(7);
    for (const float wind : {-9.f, 0.f, 5.f})
    {
        Open("Flat", wind);
        auto& aim = ground->Get<VehicleAimSystem>();
        auto& preview = ground->Get<PlayerTrajectoryPreviewView>();
        // Refers to the points of the drawn line itself, which hold the new curve after each
        // ShowCurrent.
        const auto& drawn = preview.GetTransform().Find("Current")->Get<LineRenderer>()->Points;
        const Transform& muzzle = ground->Get<WeaponController>().TrajectoryRoot();
        const Vec3 place = Body().Position();
        int reached = 0;
        for (int i = 0; i < 100; i++)
        {
            const Quaternion askew =
                AngleAxis(random.Range(-40.f, 40.f), Axis::Forward) * AngleAxis(random.Range(-40.f, 40.f), Axis::Right);
            // No time passes between this and the checks, so the tank is measured in exactly this
            // pose, before it can fall back on its wheels.
            ground->Get<TankController>().SetPositionAndRotation(place, askew);
            const Vec3 way(0, random.Range(-6.f, 12.f), random.Range(6.f, 60.f));
            const Vec3 target = place + AngleAxis(random.Range(-40.f, 40.f), Axis::Up) * way;
            const VehicleAimTargetSolution solution =
                aim.SolveTarget(target, 1, i % 2 == 0 ? AimArc::Low : AimArc::High);
            ASSERT_TRUE(solution.HasSolution) << i;
            // Some targets can't be reached from such a pose. They are passed over, but at least
            // 60 of 100 must remain for each wind, or the test would prove little.
            if (!solution.IsInRange || !solution.IsWithinAimLimits) continue;
            reached++;

            // Three things must agree: where the barrel points, where the calculated shot starts
            // and what the player sees. The muzzle may be off by 1 mm and 0.05 degrees, and the
            // drawn line may miss the target by 1 cm.
            aim.ApplyPassiveAim(solution.Angles);
            const VehicleAimSolution shot = *aim.CreateSolution(solution.Angles);
            EXPECT_LT(Distance(muzzle.Position(), shot.Trajectory.Origin), 0.001f) << i;
            EXPECT_LT(Angle(muzzle.Forward(), shot.Trajectory.InitialVelocity), 0.05f) << i;
            preview.ShowCurrent(shot.Trajectory, shot.Wind, solution.Angles.Pitch, 100, 0.05f);
            EXPECT_LT(DistanceTo(drawn, target), 0.01f) << wind << ", " << i;
        }
        EXPECT_GE(reached, 60) << wind;
        // The references above lead into this ground, so nothing may use them from here on.
        ground.reset();
        Wait(0.1);
    }
}

/// Whoever wants another feel renews the file: build/dev/proving-ground --renew
TEST_F(ProvingTests, DrivesAsItDid)
{
    // The result lists the lines that stray, so an empty text is success and a failure prints just
    // those lines.
    EXPECT_EQ(FindStrayFigures(*ReadFile(FiguresFile), MeasureDriving()), "");
}

TEST(Figures, StrayByAWordOrMoreThanATenth)
{
    // A tenth of 2.66 is 0.266: 2.45 is 0.21 away and passes, 2.35 is 0.31 away and strays. A
    // tenth of zero leaves no room, so one stuck tank is enough. Comments and the number of spaces
    // don't matter, but an added line or word does.
    const struct
    {
        const char *Wanted, *Found;
        bool Strays;
    } cases[] = {
        {"// words\n\nFlat   2.66 m/s", "Flat 2.45 m/s", false},
        {"Flat 2.66 m/s", "Flat 2.35 m/s", true},
        {"Craters 0 stuck", "Craters 1 stuck", true},
        {"Slope 0.0 mm", "Slope nan mm", true},
        {"Flat 2.66 m/s", "Flat 2.66 m/s\nPool dead", true},
        {"Flat 2.66 m/s", "Flat 2.66 m/s in all", true},
    };

    for (const auto& c : cases)
        EXPECT_EQ(!FindStrayFigures(c.Wanted, c.Found).empty(), c.Strays) << c.Found;
}

TEST(Figures, TellOfANewLineWithoutThoseBelow)
{
    // The new line about mud is told alone, and "Pool dead" below it still finds its partner.
    // Lines are compared within their own section, so the 9 m of the Wombat stand against its 5 m
    // and not against the 2 m above.
    EXPECT_EQ(FindStrayFigures("Flat 2 m\nPool dead\n\nWombat\nFlat 5 m\nEdge dead",
                               "Flat 2 m\nMud 7 m\nPool dead\n\nWombat\nFlat 9 m"),
              "is   Mud 7 m\nwas  Flat 5 m\nis   Flat 9 m\nwas  Edge dead\n");
}

TEST(Figures, AreRenewedBelowTheirHeading)
{
    const TemporaryFolder folder;
    const std::string file = folder.Path() / "Figures.txt";
    WriteFile(file, "// What it is.\n// How it is renewed.\n\nFlat 2 m\n\nPool dead\n");
    // What stands above the first figures is kept. All the rest is replaced, including the second
    // section, which the new figures don't have.
    RenewFigures(file, "Flat 3 m\n");
    EXPECT_EQ(ReadFile(file), "// What it is.\n// How it is renewed.\n\nFlat 3 m\n");
}

TEST_F(ProvingTests, DrownsAndFallsOffTheEdge)
{
    Open("Pool");
    Drive(1);
    const auto& health = ground->Get<EntityHealth>();
    // The count of seconds below has to start when the tank is deep enough, not when it first gets
    // wet. The limit of 60 s ends the loop if it never gets there.
    while (!ground->Get<KV::WaterBody>().IsInWater() || ground->Get<KV::WaterBody>().Depth() < 1)
    {
        ASSERT_LT(Clock::Current().Now(), 60);
        Wait(Frame);
    }
    EXPECT_TRUE(health.IsAlive().Value());
    // It must live for 3.2 s under water and be dead by 3.5 s.
    Wait(3.2);
    EXPECT_TRUE(health.IsAlive().Value());
    Wait(0.3);
    EXPECT_FALSE(health.IsAlive().Value());
    EXPECT_EQ(ground->Get<EntityDamageSystem>().LastDeathContext().Cause, DeathCause::Water);

    ground->Enter("Flat");
    EXPECT_TRUE(ground->Get<EntityHealth>().IsAlive().Value());
    // Beyond the edge and still high in the air. Only two frames pass, so the place itself kills
    // and not the end of a long fall.
    Body().SetPose({0, 10, -20}, {});
    Wait(2 * Frame);
    EXPECT_EQ(ground->Get<EntityDamageSystem>().LastDeathContext().Cause, DeathCause::LevelBounds);
}

/// The top of a tower lies down on the tank. It is heavy, but not as heavy as the tank.
TEST_F(ProvingTests, DrivesOutFromUnderATower)
{
    const auto prefab = Assets::Current().Load<Cindrel::PersistentVoxelFragment>("Debris/RuinTemplate");
    const Cindrel::VoxelGrid tower = Assets::Current().Load<Cindrel::VoxModelAsset>("Models/Tower")->CreateData();
    Open("Flat");
    for (int side = 0; side < 8; side++)
    {
        SCOPED_TRACE(side);
        ground->Enter("Flat");
        Wait(0.5);
        Body().SetPose(Body().Position() + Axis::Forward * 20, Body().Rotation());
        // The direction from the tank to the tower, another 45 degrees further round for each
        // side.
        const Vec3 outwards = AngleAxis(45.f * static_cast<float>(side), Axis::Up) * Axis::Forward;
        // The tower leans towards the tank by half of its height, which is about 27 degrees, so
        // that it falls that way and not outwards.
        const Quaternion tilt = FromToRotation(Axis::Up, NormalizeOrZero(Axis::Up * 2 - outwards));
        const Vec3 foot = Body().Position() + outwards * 4.5f + Axis::Up * 0.5f;
        const float scale = 0.2f;
        // Created inactive, so that physics doesn't touch it before it has its shape, scale and
        // mass. The offset puts the model's point (12, 0, 12), which is 2.4 m along both axes at
        // this scale, on `foot`.
        const Ref top = Instantiate(
            prefab, {.Active = false, .Position = foot - tilt * (Vec3(12, 0, 12) * scale), .Rotation = tilt});
        top->GetTransform().SetLocalScale(Vec3(scale));
        // Each round gets its own copy of the grid, so damage to one tower doesn't reach the next.
        application.Finish(top->VoxelsContainer().InitializeRuntimeDataAsync(tower.Copy()));
        top->Body().SetMass(600);
        top->Object().SetActive(true);
        // Time for the tower to come down on the tank before the drive begins.
        Wait(4);

        const Vec3 start = Body().Position();
        Drive(1);
        Wait(5);
        Drive(0);
        EXPECT_GT(Distance(Body().Position(), start), 3);
        // The next side starts on the same lane and needs it clear.
        Destroy(top->Object());
    }
}

} // namespace
