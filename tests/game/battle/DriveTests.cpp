/*
 * Drives a complete tank on simulated ground and checks where it ends up, how fast it is and what
 * it burns. Yard builds the world: AddGround lays boxes, Spawn assembles the scout on its wheels
 * and lets it settle, and the tests then set the throttle and run the physics for some seconds.
 * Ground must be laid before Spawn, since the settling already needs it. Fuel, freeze state and
 * level bounds belong to the Yard, so a test can change them while the tank drives.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/battle/drive/TankController.h"
#include "game/battle/input/BotVehicleInputController.h"
#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/FreezeTerminalEffect.h"
#include "game/combat/ledger/CombatDamageBatch.h"
#include "tests/engine/physics/TestWorld.h"
#include "tests/support/Author.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// The scout as it is authored, on ground of layer 8.
struct Yard : TestWorld
{
    static constexpr int Ground = 8;

    BotVehicleInputController Input;
    VehicleFuel Fuel{VehicleRuntimeStats{100}};
    EntityHealth Health{GameEntityStats{100}};
    VehicleFreezeState Freeze{Health};
    CombatDamageBatch Damage;
    BattleEffectsSystem Battle{{}, Damage};
    LevelBounds& Bounds = Make({}).Add<LevelBounds>();
    RigidBody* Body = nullptr;
    TankController* Tank = nullptr;

    // Wide enough that the edge of the level plays no part unless a test narrows it.
    Yard() { Author(Bounds, "size", Vec3(500)); }

    BoxCollider& AddGround(Vec3 position, Vec3 size, Quaternion rotation = {})
    {
        // The position is the middle of the box. With y = -1 and a height of 2 the surface lies at
        // y = 0.
        BoxCollider& ground = MakeBox(position, size);
        ground.Object().SetLayer(Ground);
        ground.GetTransform().SetRotation(rotation);
        return ground;
    }

    void Spawn(Vec3 position, Quaternion rotation = {})
    {
        SceneObject& scout = Make(position);
        // The scout stays inactive until its body, wheels and dependencies are in place, so that
        // nothing runs half-built.
        scout.SetActive(false);
        scout.GetTransform().SetRotation(rotation);
        Body = &scout.Add<RigidBody>();
        Body->SetMass(1000);
        Body->SetCenterOfMass(Vec3(0, 0.3f, 0));
        SceneObject& hull = scene.Create("Hull", scout);
        BoxCollider& box = hull.Add<BoxCollider>();
        box.SetCenter({0, 0.8f, 0});
        box.SetSize({1.5f, 0.5f, 2.2f});
        const auto smooth = std::make_shared<PhysicsMaterial>();
        // A hull without friction leaves the grip to the wheels.
        smooth->Friction = 0;
        box.SetMaterial(smooth);
        Tank = &scout.Add<TankController>();
        Author(*Tank, "moveForce", 0.2f);
        Author(*Tank, "maxSpeed", 3.f);
        for (int i = 0; i < 6; i++)
        {
            SceneObject& place = scene.Create("Wheel", scout);
            place.GetTransform().SetLocalPosition(
                {i % 2 ? 0.65f : -0.65f, 0.8f, 0.9f - 0.9f * static_cast<float>(i / 2)});
            RaycastWheel& wheel = place.Add<RaycastWheel>();
            Author(wheel, "radius", 0.3f);
            Author(wheel, "restDistance", 0.25f);
            Author(wheel, "springForce", 8.f);
            Author(wheel, "springDamping", 4.f);
            Author(wheel, "lateralGripStrength", 30.f);
            Author(wheel, "staticGripSlopeTolerance", 0.3f);
            // The wheels look for this layer only, which is why AddGround has to set it.
            Author(wheel, "mask", LayerMask::Of({Ground}));
        }
        Input.IsMovementActive().Set(true);
        Tank->Construct(Input, Fuel, Health, Freeze, Bounds, Battle);
        scout.SetActive(true);
        // Two seconds to come to rest on the springs, so that tests start from a standing tank.
        Run(2);
    }
};

TEST(Tank, StartsAndStopsOnFlatGround)
{
    Yard yard;
    yard.AddGround({0, -1, 0}, {20, 2, 200});
    yard.Spawn({0, 0.1f, 0});
    EXPECT_TRUE(yard.Tank->MotionState().IsGrounded);
    yard.Input.SetThrottle(1);
    yard.Run(0.5);
    // At least 88 percent of the top speed of 3 after half a second.
    EXPECT_GT(yard.Body->Velocity().z, 0.88f * 3);
    yard.Run(2);
    EXPECT_NEAR(yard.Body->Velocity().z, 3, 0.05);
    const float from = yard.Body->Position().z;
    yard.Input.SetThrottle(0);
    yard.Run(3);
    EXPECT_LT(yard.Body->Position().z - from, 0.85f);
    EXPECT_NEAR(yard.Body->Position().x, 0, 0.01);
}

TEST(Tank, StaysParkedOnSlopesAndClimbsThem)
{
    for (const float slope : {15.f, 30.f, 45.f})
    {
        Yard yard;
        const Quaternion tilt = AngleAxis(-slope, Axis::Right);
        // The middle of the box is turned along with it, so the surface still passes through the
        // origin.
        yard.AddGround(tilt * Vec3(0, -1, 0), {20, 2, 200}, tilt);
        yard.Spawn(tilt * Vec3(0, 0.05f, 0), tilt);
        const Vec3 parked = yard.Body->Position();
        yard.Run(10);
        EXPECT_LT(Distance(yard.Body->Position(), parked), 0.001f) << slope;
        yard.Input.SetThrottle(1);
        yard.Run(2);
        // The length counts here, as the speed points up the slope. At 45 degrees a speed of 3 has
        // only about 2.1 along z.
        EXPECT_GT(Length(yard.Body->Velocity()), 2.6f) << slope;
    }
}

TEST(Tank, ClimbsStepsAndCrossesGaps)
{
    Yard yard;
    // The surfaces lie at 0, 0.5, 1.5 and 1.5. The third box ends at z = 50 and the last begins at
    // 51.5.
    yard.AddGround({0, -5, 0}, {20, 10, 20});
    yard.AddGround({0, -4.5f, 20}, {20, 10, 20});    // up by 0.5
    yard.AddGround({0, -3.5f, 40}, {20, 10, 20});    // up by 1
    yard.AddGround({0, -3.5f, 61.5f}, {20, 10, 20}); // a gap of 1.5
    yard.Spawn({0, 0.1f, 0});
    yard.Input.SetThrottle(1);
    yard.Run(24);
    // Past 53 the tank has the gap well behind it, and its height shows that it didn't fall in.
    EXPECT_GT(yard.Body->Position().z, 53);
    EXPECT_NEAR(yard.Body->Position().y, 1.5f, 0.2f);
}

/// The thumb stays on the button. From a slope one rolls back by a hair: that mustn't start the tank again and again.
TEST(Tank, StopsBeforeTheLevelEnds)
{
    Yard yard;
    yard.AddGround({0, -1, 0}, {20, 2, 100});
    Author(yard.Bounds, "size", Vec3(30));
    yard.Spawn({0, 0.1f, 0});
    const auto fuel = [&] { return yard.Fuel.CurrentFuel().Value(); };
    yard.Input.SetThrottle(1);
    yard.Run(4);
    // Four seconds at a speed of 3 could reach almost 12, so stopping before 6.5 is the work of
    // the bounds.
    const float rest = fuel(), end = yard.Body->Position().z;
    EXPECT_GT(end, 5);
    EXPECT_LT(end, 6.5f);
    // A little back from the end with the throttle still at 1: the tank must stay there and burn
    // nothing.
    yard.Body->SetPose({0, 0.1f, 4.5f}, {});
    yard.Run(2);
    EXPECT_EQ(fuel(), rest);
    EXPECT_NEAR(yard.Body->Position().z, 4.5f, 0.1f);
    // Further back there is room again, so the same held throttle must start it and bring it to
    // its old end.
    yard.Body->SetPose({0, 0.1f, 3.5f}, {});
    yard.Run(2);
    EXPECT_LT(fuel(), rest);
    EXPECT_NEAR(yard.Body->Position().z, end, 0.5f);
    yard.Input.SetThrottle(-1);
    yard.Run(1);
    EXPECT_LT(yard.Body->Position().z, 4.5f) << "the way back is open";
}

TEST(Tank, BreaksItsIceWhereItsWayEnds)
{
    Yard yard;
    yard.AddGround({0, -1, 0}, {20, 2, 100});
    Author(yard.Bounds, "size", Vec3(30));
    yard.Spawn({0, 0.1f, 0});
    yard.Input.SetThrottle(1);
    yard.Run(4);
    const float end = yard.Body->Position().z;
    // The throttle is still held, but the tank has nowhere to go. The ice must break all the same,
    // or it would stay frozen for good.
    yard.Freeze.Apply({}, 1, yard.Tank->Object());
    yard.Run(4);
    EXPECT_FALSE(yard.Freeze.IsFrozen());
    EXPECT_NEAR(yard.Body->Position().z, end, 0.1f);
}

TEST(Tank, GetsUpAndComesBackToItsLine)
{
    Yard yard;
    yard.AddGround({0, -1, 0}, {40, 2, 40});
    yard.Spawn({0, 0.1f, 0});
    for (const float roll : {90.f, 180.f})
    {
        yard.Body->SetPose({0, 1.2f, 0}, AngleAxis(roll, Axis::Forward));
        // A tank on its roof gets more time than one on its side: 5.5 seconds against 3.5.
        yard.Run(roll / 45 + 1.5);
        // 0.97 allows a lean of about 14 degrees.
        EXPECT_GT((yard.Body->Rotation() * Axis::Up).y, 0.97f) << roll;
    }
    // Its line is x = 0, where it was spawned. It must return both after being set aside and after
    // being thrown up and sideways.
    yard.Body->SetPose({1, 0.1f, 0}, {});
    yard.Run(3);
    EXPECT_NEAR(yard.Body->Position().x, 0, 0.04);
    yard.Body->SetVelocity({1, 9, 0});
    yard.Run(4);
    EXPECT_NEAR(yard.Body->Position().x, 0, 0.05);
}

TEST(Tank, DrivesWithABrokenFuelGauge)
{
    Yard yard;
    yard.AddGround({0, -1, 0}, {20, 2, 100});
    yard.Spawn({0, 0.1f, 0});
    const LogCapture log;
    // This throws when the fuel changes, in the middle of driving. The error must not reach the
    // drive and cost the tank its motion.
    const Subscription gauge = yard.Fuel.CurrentFuel().Subscribe([] { throw Error("The gauge is broken."); });
    yard.Input.SetThrottle(1);
    yard.Run(1);
    EXPECT_GT(yard.Body->Velocity().z, 2.5f);
}

TEST(Tank, TellsOnceThatThereIsNoFuel)
{
    Yard yard;
    yard.AddGround({0, -1, 0}, {20, 2, 100});
    yard.Spawn({0, 0.1f, 0});
    int told = 0;
    const LogCapture log;
    // Subscribed before the counter, so the count also shows that one failing listener doesn't
    // keep the news from the next.
    const Subscription broken =
        yard.Tank->OutOfFuelMovementAttempted().Subscribe([] { throw Error("The horn is broken."); });
    const Subscription subscription = yard.Tank->OutOfFuelMovementAttempted().Subscribe([&] { told++; });
    // A tank of 1 runs dry within the next three seconds.
    yard.Fuel.ApplyPreBattleMaxFuel(1);
    yard.Input.SetThrottle(1);
    yard.Run(3);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(yard.Tank->MotionState().EffectiveThrottle, 0);
    // Letting go of the throttle ends the attempt. The next push, even backwards, is a new one and
    // is told again.
    yard.Input.SetThrottle(0);
    yard.Run(0.1);
    yard.Input.SetThrottle(-1);
    yard.Run(0.1);
    EXPECT_EQ(told, 2);
    // Setting the maximum again must not refill an empty tank.
    yard.Fuel.ApplyPreBattleMaxFuel(1);
    EXPECT_EQ(yard.Fuel.CurrentFuel().Value(), 0);
}

} // namespace
