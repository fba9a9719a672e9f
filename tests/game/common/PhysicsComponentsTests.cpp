/*
 * Lets a physics world run for short spans and checks what the components on its bodies make of
 * it. CollisionsHandler and TriggersHandler turn touches into events and a flag; the rigidbody
 * components change gravity, damping and the centre of mass. The last test loads an object from
 * JSON whose touches switch its children on. Nothing moves until the world is run, so each test
 * sets up, runs and then looks.
 */
#include "engine/core/Files.h"
#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Template.h"
#include "game/common/CommonTypes.h"
#include "game/common/physics/CollisionsHandler.h"
#include "game/common/physics/RigidbodyAxisDamping.h"
#include "game/common/physics/RigidbodyGravityMultiplier.h"
#include "game/common/physics/RigidbodyMassCenter.h"
#include "game/common/physics/TriggersHandler.h"
#include "tests/engine/physics/TestWorld.h"

#include <gtest/gtest.h>

namespace KV
{

namespace
{

class PhysicsComponents : public testing::Test
{
protected:
    // The box is 2 m high and centred at -1, so the floor's surface lies at y = 0.
    PhysicsComponents() { world.MakeBox({0, -1, 0}, {100, 2, 100}); }

    TestWorld world;
};

TEST_F(PhysicsComponents, TouchesBecomeEvents)
{
    RigidBody& ball = world.Drop({0, 0.6f, 0}, true, 1);
    CollisionsHandler& handler = ball.Object().Add<CollisionsHandler>();
    std::string told;
    const Subscription heard[] = {
        handler.CollisionEntered.Subscribe([&](const Contact&) { told += "in "; }),
        handler.CollisionExited.Subscribe([&](const Contact&) { told += "out "; }),
    };
    int stays = 0;
    const Subscription stayed = handler.CollisionStayed.Subscribe([&](const Contact&) { stays++; });

    world.Run(0.5);
    EXPECT_TRUE(handler.IsColliding());
    EXPECT_GT(stays, 10);
    // Lifts the ball out of reach. The 0.04 s that follow are long enough for the exit to be told
    // and too short for the ball to fall back.
    ball.SetPose({0, 5, 0}, {});
    world.Run(0.04);
    EXPECT_FALSE(handler.IsColliding());
    EXPECT_EQ(told, "in out ");

    // The end of one touch clears the flag, though another one lasts.
    BoxCollider& crate = world.MakeBox({10, 0.5f, 0}, {1, 1, 1});
    // The crate fills y from 0 to 1. It rests on the floor and touches the wall above, whose lower
    // face is at 1, so it has two touches at once.
    CollisionsHandler& between = crate.Object().Add<CollisionsHandler>();
    crate.Object().Add<RigidBody>();
    BoxCollider& wall = world.MakeBox({10, 1.5f, 0}, {1, 1, 1});
    world.Run(0.1);
    EXPECT_TRUE(between.IsColliding());
    bool wasCleared = false;
    // The flag has to be read inside the event: the floor still touches the crate, and a later
    // stay may set it again.
    const Subscription left =
        between.CollisionExited.Subscribe([&](const Contact&) { wasCleared = !between.IsColliding(); });
    // Ends the touch with the wall and leaves the one with the floor.
    wall.SetEnabled(false);
    world.Run(0.02);
    EXPECT_TRUE(wasCleared);
}

TEST_F(PhysicsComponents, TriggersTellWhoCame)
{
    BoxCollider& gate = world.MakeBox({0, 2, 0}, {1, 1, 1});
    gate.SetTrigger(true);
    TriggersHandler& handler = gate.Object().Add<TriggersHandler>();
    Ref<Collider> visitor;
    const Subscription entered = handler.TriggerEntered.Subscribe([&](const Ref<Collider>& other) { visitor = other; });
    // Falls from 4 m into the gate, which spans 1.5 to 2.5 m. Half a second is about 1.2 m of
    // fall, enough to reach its top.
    RigidBody& ball = world.Drop({0, 4, 0}, true, 0.5f);
    world.Run(0.5);
    EXPECT_EQ(visitor, Ref<Collider>(ball.Object().Get<Collider>()));
    // By now the ball has dropped through the gate to the floor beneath it, and leaving has
    // cleared the flag.
    world.Run(1);
    EXPECT_FALSE(handler.IsColliding());
}

TEST_F(PhysicsComponents, BodiesFallAsTheirComponentsSay)
{
    // The yardstick for the others. All of them start 50 m up and 5 m apart, so within a second
    // they meet neither the floor nor one another.
    RigidBody& plain = world.Drop({0, 50, 0}, true, 1);
    RigidBody& twice = world.Drop({5, 50, 0}, true, 1);
    RigidBody& floating = world.Drop({10, 50, 0}, true, 1);
    RigidBody& sliding = world.Drop({15, 50, 0}, true, 1);
    twice.Object().Add<RigidbodyGravityMultiplier>().GravityMultiplier = 2;
    floating.Object().Add<RigidbodyGravityMultiplier>().GravityMultiplier = 0;
    sliding.Object().Add<RigidbodyAxisDamping>().LinearDamping = {2, 0, 2};
    sliding.SetVelocity({4, 0, -4});

    world.Run(1);
    // Comparing with a measured speed rather than a computed one keeps the test independent of the
    // world's gravity and time step.
    const float fall = plain.Velocity().y;
    EXPECT_NEAR(twice.Velocity().y, 2 * fall, 0.01f);
    EXPECT_NEAR(floating.Velocity().y, 0, 0.01f);
    EXPECT_NEAR(sliding.Velocity().y, fall, 0.01f);
    // Damping of 2 per second over one second leaves 4 * exp(-2), about 0.54. The y component of
    // the damping is 0, so the fall is unaffected.
    EXPECT_NEAR(sliding.Velocity().x, 4 * std::exp(-2.f), 0.02f);
    EXPECT_NEAR(sliding.Velocity().z, -4 * std::exp(-2.f), 0.02f);

    // Added after the speeds have been compared, as the run below would change them.
    plain.Object().Add<RigidbodyMassCenter>().CenterOfMass = {0, -0.3f, 0};
    world.Run(0.02);
    EXPECT_EQ(plain.CenterOfMass(), Vec3(0, -0.3f, 0));
}

TEST_F(PhysicsComponents, AuthorsAnswerTouchesWithoutCode)
{
    const TemporaryFolder folder;
    // The file's name without its extension is the name the asset is loaded by. Two entries listen
    // to the same touch, and they differ in Once alone.
    WriteFile(folder.Path() / "Mine.json", R"({
        "HostkitEventTrigger": { "WhenEnabled": [["Lamp.SetActive", true]] },
        "PhysicsHostkitEventHandler": { "Events": [
            { "Type": "CollisionEnter", "Once": true, "Event": [["First.SetActive", true]] },
            { "Type": "CollisionEnter", "Event": [["Always.SetActive", true]] },
            { "Type": "TriggerExit", "Event": [["Never.SetActive", true]] }
        ] },
        "Children": [
            { "Name": "Lamp", "Active": false }, { "Name": "First", "Active": false },
            { "Name": "Always", "Active": false }, { "Name": "Never", "Active": false }
        ]
    })");
    TypeRegistry types;
    RegisterSceneTypes(types);
    RegisterCommonTypes(types);
    Assets assets(types, {folder.Path()});
    SceneObject& mine = *Instantiate(assets.Load<SceneObject>("Mine"), {.Position = Vec3(0, 0.5f, 0)});
    mine.Add<BoxCollider>();

    const auto find = [&](std::string_view name) -> SceneObject& { return mine.GetTransform().Find(name)->Object(); };
    // Plays one complete touch. The lamps go off first, so that a lit one proves a new event, and
    // the ball is destroyed and the world run on, so that the next ball enters afresh instead of
    // prolonging the touch.
    const auto touch = [&] {
        for (const std::string_view name : {"First", "Always"})
            find(name).SetActive(false);
        RigidBody& ball = world.Drop({0, 2, 0}, true, 0.5f);
        world.Run(0.6);
        Destroy(ball.Object());
        world.Run(0.1);
    };
    // Lit by WhenEnabled when the object was created, before anything has touched it.
    EXPECT_TRUE(find("Lamp").IsActive());
    touch();
    EXPECT_TRUE(find("First").IsActive() && find("Always").IsActive());
    touch();
    // The entry with Once has been used up by the first touch, so First stays dark while Always
    // lights again.
    EXPECT_TRUE(!find("First").IsActive() && find("Always").IsActive());
    // The collider is not a trigger, so a TriggerExit can't come from these touches.
    EXPECT_FALSE(find("Never").IsActive());
}

} // namespace

} // namespace KV
