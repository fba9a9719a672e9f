/*
 * Checks rigid bodies and the queries on the physics world by playing small scenes whose outcome
 * can be worked out by hand. Each test builds a TestWorld of its own, often a fresh one for each
 * case of a table, fills it with boxes and balls, and only then asks Physics::Current(). The tests
 * on bodies let time pass with Run and read where things ended up, while those on lookups ask at
 * once, without a step. The ground is a box 2 high around y = -1, so its top lies at y = 0 and a
 * cube of size 1 rests with its middle at 0.5. The physics step is taken to be 0.02 s, and speeds
 * and tolerances are chosen to fit it.
 */
#include "engine/core/Log.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Physics.h"
#include "tests/engine/physics/TestWorld.h"

#include <fmt/format.h>
#include <functional>
#include <gtest/gtest.h>
#include <map>

using namespace Engine;

namespace
{

TEST(Bodies, FallRestAndSleepOnTheGround)
{
    TestWorld world;
    world.MakeBox({0, -1, 0}, {20, 2, 20});
    RigidBody& crate = world.MakeBox({0, 2, 0}, {1, 1, 1}).Object().Add<RigidBody>();
    SceneObject& round = world.Make({3, 2, 0});
    round.Add<SphereCollider>();
    RigidBody& ball = round.Add<RigidBody>();
    // The crate has 1.5 m to fall and covers about 0.8 m in 0.4 s, so it is still in the air and
    // its speed must be that of free fall, about -3.92.
    world.Run(0.4);
    EXPECT_NEAR(crate.Velocity().y, -9.81 * 0.4, 0.01);
    world.Run(3);
    EXPECT_NEAR(crate.Position().y, 0.5, 0.01);
    EXPECT_NEAR(ball.Position().y, 0.5, 0.01);
    EXPECT_TRUE(crate.IsSleeping());
    EXPECT_TRUE(ball.IsSleeping());
}

// A sleeping body is left out of the simulation until something wakes it, so taking away its
// support has to wake it, whether the ground is switched off or the pair is merely ignored.
TEST(Bodies, WakeWhenTheGroundGoes)
{
    const std::pair<const char*, void (*)(BoxCollider&, Collider&)> ways[] = {
        {"asleep", [](BoxCollider& ground, Collider&) { ground.Object().SetActive(false); }},
        {"ignored", [](BoxCollider& ground, Collider& crate) { Physics::Current().Ignore(ground, crate); }},
    };
    for (const auto& [name, take] : ways)
    {
        TestWorld world;
        BoxCollider& ground = world.MakeBox({0, -1, 0}, {20, 2, 20});
        BoxCollider& box = world.MakeBox({0, 0.5f, 0}, {1, 1, 1});
        RigidBody& crate = box.Object().Add<RigidBody>();
        world.Run(3);
        // Without this the test would pass for a crate that had never slept, and would say nothing
        // about waking.
        ASSERT_TRUE(crate.IsSleeping());
        take(ground, box);
        // Free fall for 1 s covers about 4.9 m, from 0.5 to roughly -4.4. The limit of -3 leaves
        // room for damping and for a step lost in waking.
        world.Run(1);
        EXPECT_LT(crate.Position().y, -3) << name;
    }
}

// Guards against movements so slow that they are taken for rest. Each case repeats its move before
// every one of 200 steps of 0.02 s, and the crate must have come at least the expected way.
TEST(Bodies, MoveHoweverGentlyTheyAreTold)
{
    const struct
    {
        const char* Name;
        Vec3 Place;
        bool UseGravity;
        void (*Move)(RigidBody& crate, RigidBody& lift);
        // Pushed: 0.05 m/s * 4 s = 0.2. Pulled: 0.05 m/s² * 16 / 2 = 0.4. Lifted: 200 * 0.001 =
        // 0.2. Over the edge: free fall would give about 78, so 40 merely proves that the crate
        // tipped off and fell.
        float Way; // after four seconds
    } cases[] = {
        {"pushed", {0, 3, 0}, false, [](RigidBody& crate, RigidBody&) { crate.SetVelocity({0.05f, 0, 0}); }, 0.2f},
        {"pulled", {0, 3, 0}, false, [](RigidBody& crate, RigidBody&) { crate.AddForce({0.05f, 0, 0}); }, 0.4f},
        {"lifted",
         {0, 0.25f, 0},
         true,
         [](RigidBody&, RigidBody& lift) { lift.MoveTo(lift.Position() + Vec3(0, 0.001f, 0), {}); },
         0.2f},
        {"a little over the edge", {1.02f, 0.25f, 0}, true, [](RigidBody&, RigidBody&) {}, 40},
    };

    for (const auto& [name, place, useGravity, move, way] : cases)
    {
        TestWorld world;
        // The top of the lift is at y = 0 and its edge at x = 1. A crate of size 0.5 at height
        // 0.25 therefore just stands on it, and one at x = 1.02 has its middle 0.02 beyond the
        // edge.
        RigidBody& lift = world.MakeBox({0, -0.5f, 0}, {2, 1, 2}).Object().Add<RigidBody>();
        lift.SetKinematic(true);
        RigidBody& crate = world.Drop(place, false, 0.5f);
        crate.SetSettings({.UseGravity = useGravity});
        for (int i = 0; i < 200; i++)
        {
            // A force acts for one step only and the lift's target is counted from where it is
            // now, so both have to be given anew before each step.
            move(crate, lift);
            world.Run(0.02);
        }
        EXPECT_GT(Distance(crate.Position(), place), way - 0.01f) << name;
    }
}

TEST(Bodies, StopAtThinWallsAtAnySpeed)
{
    // At 80 m/s the ball covers 1.6 m in a step, while the wall is 0.1 thick and the ball 0.4
    // wide. Looking only at the places between steps would miss the wall. Even at 5 m/s two
    // seconds are enough to reach it.
    for (const float speed : {5.f, 20.f, 80.f})
    {
        TestWorld world;
        world.MakeBox({5, 0, 0}, {0.1f, 20, 20});
        SceneObject& round = world.Make({0, 0, 0});
        round.Add<SphereCollider>().SetRadius(0.2f);
        RigidBody& ball = round.Add<RigidBody>();
        ball.SetSettings({.UseGravity = false});
        ball.SetVelocity({speed, 0, 0});
        world.Run(2);
        EXPECT_LT(ball.Position().x, 5) << speed;
    }
}

// Each case does one harmful thing to a body in a running world. It must cause exactly one log
// entry, leave the neighbour and the ground as they were, and let the body be used again
// afterwards.
TEST(Bodies, RefuseWhatWouldSpoilTheWorld)
{
    // `vast` and `most` are finite, so a test for NaN alone lets them through, but their squares
    // overflow a float, and so does the sum of two `most`.
    constexpr float none = std::numeric_limits<float>::quiet_NaN(), vast = 1e30f, most = 3e38f;

    const struct
    {
        std::string_view Name;
        std::function<void(RigidBody&)> Harm;
    } cases[] = {
        {"a place that is none", [](RigidBody& body) { body.GetTransform().SetPosition({0, none, 0}); }},
        {"a rotation that is none", [](RigidBody& body) { body.GetTransform().SetRotation({none, 0, 0, 1}); }},
        {"a rotation of length 0", [](RigidBody& body) { body.SetPose({0, 1, 0}, {0, 0, 0, 0}); }},
        {"a place far out", [](RigidBody& body) { body.SetPose({0, vast, 0}, {}); }},
        {"a scale that is none", [](RigidBody& body) { body.GetTransform().SetLocalScale({none, 1, 1}); }},
        {"a vast scale", [](RigidBody& body) { body.GetTransform().SetLocalScale(Vec3(vast)); }},
        {"a vast size", [](RigidBody& body) { body.Get<BoxCollider>()->SetSize(Vec3(vast)); }},
        {"forces that add up to more than a number holds",
         [](RigidBody& body) {
             // Each impulse is still a finite number; only the sum, 6e38, is beyond the largest
             // float of about 3.4e38.
             for (int i = 0; i < 2; i++)
                 body.AddForce({most, 0, 0}, ForceMode::Impulse);
         }},
        {"a vast torque", [](RigidBody& body) { body.AddTorque({most, most, 0}, ForceMode::Impulse); }},
    };

    for (const auto& [name, harm] : cases)
    {
        SCOPED_TRACE(name);
        // Stands before the world so that it hears everything the world logs, from its making on.
        // A warning repeated on each step would also break the count of one.
        const LogCapture log;
        TestWorld world;
        world.MakeBox({0, -1, 0}, {20, 2, 20});
        RigidBody& body = world.Drop({0, 0.5f, 0}, false, 1);
        // Only 0.01 away from the body, so that a broken pose, size or speed would soon push it
        // from its place.
        const RigidBody& neighbour = world.Drop({1.01f, 0.5f, 0}, false, 1);
        world.Run(0.1);
        harm(body);
        world.Run(0.5);
        EXPECT_EQ(log.Entries().size(), 1u);
        EXPECT_TRUE(log.Contains("it was refused"));
        EXPECT_TRUE(IsFinite(body.GetTransform().Position()));
        EXPECT_NEAR(Distance(neighbour.Position(), {1.01f, 0.5f, 0}), 0, 0.02f);
        // Passes well clear of both bodies and meets the top of the ground at 0, hence 3. A search
        // structure spoilt by a bad box would lose the ground here.
        const auto ground = Physics::Current().RayCast({-5, 3, 0}, {0, -1, 0});
        ASSERT_TRUE(ground);
        EXPECT_NEAR(ground->Distance, 3, 1e-3f);

        // Undoes whatever the case may have changed: scale, size, pose and speed. The body then
        // falls the 0.1 m from 0.6 to its resting height, which takes about 0.15 s of the 0.5 s
        // given.
        body.GetTransform().SetLocalScale(Vec3(1));
        body.Get<BoxCollider>()->SetSize(Vec3(1));
        body.SetPose({-3, 0.6f, 0}, {});
        body.SetVelocity({});
        world.Run(0.5);
        EXPECT_NEAR(Distance(body.Position(), {-3, 0.5f, 0}), 0, 0.02f) << "it is whole again";
    }
}

TEST(Bodies, NeverLeaveTheWorldHoweverFastTheyAre)
{
    // Downwards the body is driven against the ground, upwards against the second box, which
    // stands on top of it. Both speeds are finite, but no place reached with them would be of any
    // use.
    for (const Vec3 velocity : {Vec3(0, -1e30f, 0), Vec3(0, 1e30f, 0)})
    {
        TestWorld world;
        world.MakeBox({0, -1, 0}, {20, 2, 20});
        RigidBody& body = world.Drop({0, 0.5f, 0}, false, 1);
        RigidBody& hit = world.Drop({0, 1.5f, 0}, false, 1);
        world.Run(0.1);
        body.SetVelocity(velocity);
        // Long enough for a body that merely keeps falling to get far away too, so the limit has
        // to hold over time and not just for the first leap.
        world.Run(300);
        for (const RigidBody* each : {&body, &hit})
            EXPECT_LT(Length(each->Position()), 2e6f);
        EXPECT_TRUE(Physics::Current().RayCast({-5, 3, 0}, {0, -1, 0}));
    }
}

// A collider belongs to the nearest body at or above its object. The test moves the turret through
// the tree and checks that its owner follows each change.
TEST(Bodies, TakeCollidersAlongWhenTheTreeChanges)
{
    TestWorld world;
    world.MakeBox({0, -1, 0}, {20, 2, 20});
    SceneObject& hull = world.MakeBox({0, 1, 0}, {2, 1, 2}).Object();
    RigidBody& tank = hull.Add<RigidBody>();
    BoxCollider& turret = world.MakeBox({0, 2, 0}, {1, 1, 1});
    turret.GetTransform().SetParent(&hull.GetTransform());
    EXPECT_EQ(turret.Body(), Ref(tank));
    world.Run(1);
    // The hull's underside starts at 0.5, so the tank sinks by 0.5 and carries the turret's
    // underside from 1.5 to 1.
    EXPECT_NEAR(turret.Bounds().Min.y, 1, 0.02);

    RigidBody& loose = turret.Object().Add<RigidBody>();
    EXPECT_EQ(turret.Body(), Ref(loose));
    Destroy(loose);
    // The turret is asked for its body only after a step has followed Destroy, unlike after Add
    // and SetParent, where the answer must be right at once.
    world.Run(0.02);
    EXPECT_EQ(turret.Body(), Ref(tank));
    turret.GetTransform().SetParent(nullptr);
    EXPECT_FALSE(turret.Body());
    // The turret is no longer a child of the hull, so switching the hull off must leave it in the
    // world for the ray to find.
    hull.SetActive(false);
    EXPECT_TRUE(Physics::Current().RayCast({0, 9, 0}, {0, -1, 0})->Collider == Ref<Collider>(turret));
}

// A part moved by its local position must end up there relative to the body, whatever the body
// does in the same step, and for triggers as well as for solid parts.
TEST(Bodies, KeepPartsWhereTheyWereMoved)
{
    struct Case
    {
        const char* Name;
        bool Interpolate;
        void (*MoveBody)(RigidBody& body);
    };

    const Case cases[] = {
        {"asleep", false, [](RigidBody& body) { body.Sleep(); }},
        {"shown between two steps", true, [](RigidBody&) {}},
        {"set down elsewhere", false, [](RigidBody& body) { body.SetPose({0, 0, 7}, {}); }},
        {"moved by its object", false, [](RigidBody& body) { body.GetTransform().SetPosition({0, 0, 7}); }},
    };
    for (const Case& one : cases)
        for (const bool isTrigger : {false, true})
        {
            TestWorld world;
            RigidBody& body = world.Drop({0, 0, 0}, false, 1);
            body.SetSettings({.UseGravity = false, .Interpolate = one.Interpolate});
            BoxCollider& part = world.MakeBox({0, 2, 0}, {1, 1, 1});
            part.SetTrigger(isTrigger);
            part.GetTransform().SetParent(&body.GetTransform());
            world.Run(0.1);
            // The part moves first and the body second, with no step between, so both changes are
            // waiting when the next step begins and neither may overwrite the other.
            part.GetTransform().SetLocalPosition({5, 2, 0});
            one.MoveBody(body);
            world.Run(0.04);
            // Counted from the body's present place, so that one check serves the cases at 0 and
            // at 7. The ray goes down 5 m beside the body and can meet only the part, whose top is
            // 2.5 above the body's middle.
            const auto hit = Physics::Current().RayCast(body.Position() + Vec3(5, 9, 0), {0, -1, 0}, 20,
                                                        {.Triggers = Triggers::Include});
            EXPECT_TRUE(hit && hit->Collider == Ref<Collider>(part)) << one.Name << (isTrigger ? ", trigger" : "");
        }
}

/// Goes 1 m a second along x, in one movement or several, from wherever it is.
struct Walker : Component
{
    int Movements = 1;

    // With 3 movements each adds a third of 0.02. They come to the full way only if Position()
    // already counts the movement made before it in the same step.
    void FixedUpdate() override
    {
        RigidBody& body = *Object().Get<RigidBody>();
        for (int i = 0; i < Movements; i++)
            body.MoveTo(body.Position() + Vec3(0.02f / Movements, 0, 0), {});
    }
};

// Frames of 1/60 s do not match steps of 0.02 s, so some frames contain no step at all. Without
// smoothing the body would move by 0 in those and by 0.02 in others; with it, each frame must show
// 1/60 m.
TEST(Bodies, GlideBetweenStepsWhoeverMovesThem)
{
    for (const int movements : {0, 1, 3}) // 0: by its own speed
    {
        TestWorld world;
        RigidBody& body = world.Drop({0, 0, 0}, true, 1);
        body.SetSettings({.UseGravity = false, .Interpolate = true});
        // With no movements the body stays dynamic and glides by its velocity; otherwise Walker
        // carries it as a kinematic body.
        body.SetKinematic(movements > 0);
        body.SetVelocity({1, 0, 0});
        body.Object().Add<Walker>().Movements = movements;
        // Five steps give the smoothing two past poses to work between before anything is
        // measured.
        world.Run(0.1);
        for (int frame = 0; frame < 60; frame++)
        {
            const float before = body.GetTransform().Position().x;
            world.application.Step(1.0 / 60);
            EXPECT_NEAR(body.GetTransform().Position().x - before, 1 / 60.0f, 1e-4f) << movements << ", " << frame;
        }

        body.SetPose({50, 0, 0}, {});
        world.application.Step(1.0 / 60);
        // A frame is shorter than a step, so at most one step of 0.02 m can follow the jump; 0.021
        // allows that and a rounding error. A smoothed jump would show a place far short of 50.
        EXPECT_NEAR(body.GetTransform().Position().x, 50, 0.021f) << "A jump is never smoothed.";
    }
}

TEST(Bodies, TurnAsTheyAreTold)
{
    TestWorld world;
    RigidBody& body = world.Drop({0, 0, 0}, false, 1);
    body.SetSettings({.UseGravity = false});
    // Damping would slow the turn and leave it short of 90 degrees.
    body.SetAngularDamping(0);
    const Quaternion start = FromEuler({20, 40, 60});
    body.SetPose({1, 2, 3}, start);
    EXPECT_LT(Angle(body.Rotation(), start), 0.1f);
    // VelocityChange sets the turning speed regardless of inertia: 90 degrees a second about the
    // world's up axis. A cube resists turning equally about every axis, so it keeps that axis
    // despite its tilted start.
    body.AddTorque(Axis::Up * ToRadians(90), ForceMode::VelocityChange);
    world.Run(1);
    // The turn stands on the left of the product because it is about the world's axis and comes
    // after the start rotation.
    EXPECT_LT(Angle(body.Rotation(), AngleAxis(90, Axis::Up) * start), 1);
    EXPECT_LT(Angle(body.GetTransform().Rotation(), body.Rotation()), 0.1f);
}

TEST(Bodies, KeepWhatWasSetBeforeTheyWoke)
{
    TestWorld world;
    SceneObject& parent = world.Make({0, 0, 0});
    // The parent is off before the shell joins it, so collider and body are added, and the speed
    // is set, while the object is not active.
    parent.SetActive(false);
    SceneObject& shell = world.Make({0, 5, 0});
    shell.GetTransform().SetParent(&parent.GetTransform());
    shell.Add<SphereCollider>();
    RigidBody& body = shell.Add<RigidBody>();
    body.SetVelocity({3, 0, 0});
    parent.SetActive(true);
    world.Run(1);
    EXPECT_NEAR(body.Position().x, 3, 0.1);
    parent.SetActive(false);
    EXPECT_FALSE(Physics::Current().RayCast({body.Position().x, 9, 0}, {0, -1, 0}));
    // Switching off took the body out of the world, as the ray has shown; on its return it must
    // still have its speed along x.
    parent.SetActive(true);
    EXPECT_NEAR(body.Velocity().x, 3, 0.1);
}

struct Diary : Component, IContactListener, ITriggerListener
{
    std::string Story;

    // A contact without points writes "?" in place of "touch ", so the comparison of the whole
    // story fails on it too.
    void OnContactEnter(const Contact& contact) override { Story += contact.Points.empty() ? "?" : "touch "; }

    void OnContactExit(const Contact&) override { Story += "part "; }

    void OnTriggerEnter(Collider&) override { Story += "enter "; }

    void OnTriggerExit(Collider&) override { Story += "exit "; }
};

TEST(Bodies, TellWhatTheyMeet)
{
    TestWorld world;
    world.MakeBox({0, -1, 0}, {20, 2, 20});
    // Spans heights 1.5 to 2.5. A crate at rest reaches only from 0 to 1, so it has left the
    // trigger before it touches the ground, which fixes the order of the story.
    world.MakeBox({0, 2, 0}, {2, 1, 2}).SetTrigger(true);
    SceneObject& crate = world.MakeBox({0, 5, 0}, {1, 1, 1}).Object();
    RigidBody& body = crate.Add<RigidBody>();
    Diary& diary = crate.Add<Diary>();
    world.Run(2);
    EXPECT_EQ(diary.Story, "enter exit touch ");
    // The jump from 0.5 to 8 leads across the trigger, but a body that is set down elsewhere does
    // not pass what lies between, so only the contact ends.
    body.SetPose({0, 8, 0}, {});
    world.Run(0.02);
    EXPECT_EQ(diary.Story, "enter exit touch part ");
}

// A sphere that already touches or overlaps the ground counts as a hit at distance 0 if its way
// leads further in, and as none if it leads out or along the surface.
TEST(Lookups, JudgeTouchByTheWay)
{
    TestWorld world;
    world.MakeBox({0, -1, 0}, {20, 2, 20});
    const Physics& physics = Physics::Current();

    struct Case
    {
        float Height;
        Vec3 Way;
        float Distance; // below 0: nothing
    };

    // The radius is 0.5, so from height 2 the way is 1.5. From height 1 the direction has length 2
    // and the answer is still 0.5: distances are in metres, not in multiples of the direction.
    const Case cases[] = {
        {2, {0, -1, 0}, 1.5f},  {1, {0, -2, 0}, 0.5f}, {0.5f, {0, -1, 0}, 0},
        {0.3f, {0, -1, 0}, 0},  {0.3f, {0, 1, 0}, -1}, {0.5f, {1, 0, 0}, -1},
        {-0.3f, {0, -1, 0}, 0}, {2, {0, 1, 0}, -1},    {0.5f, {1, -0.5f, 0}, 0},
    };
    for (const Case& one : cases)
    {
        const auto hit = physics.SphereCast({0, one.Height, 0}, 0.5f, one.Way, 10);
        EXPECT_EQ(hit.has_value(), one.Distance >= 0) << one.Height;
        if (hit) EXPECT_NEAR(hit->Distance, one.Distance, 1e-3) << one.Height;
    }
    // This ray starts in the middle of the ground box; from inside, the box is not met.
    EXPECT_FALSE(physics.RayCast({0, -1, 0}, {0, 1, 0}));
    const auto ray = physics.RayCast({1, 3, 1}, {0, -1, 0});
    ASSERT_TRUE(ray);
    EXPECT_NEAR(ray->Distance, 3, 1e-4);
    EXPECT_NEAR(ray->Normal.y, 1, 1e-6);
}

TEST(Lookups, MeetBallsWithFlatPlates)
{
    TestWorld world;
    world.Make({0, 0, 0}).Add<SphereCollider>();
    std::vector<Hit> hits;
    // The box has a half height of 0, a case where an algorithm that needs volume could fail. From
    // height 3 down to the ball's top at 0.5 it travels 2.5.
    Physics::Current().BoxCastAll({0, 3, 0}, {1, 0, 1}, {}, {0, -1, 0}, 5, {}, hits);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_NEAR(hits[0].Distance, 2.5f, 1e-3);
}

TEST(Lookups, FindNothingWherePosesAreNone)
{
    TestWorld world;
    const BoxCollider& box = world.MakeBox({0, 0, 0}, {1, 1, 1});
    const Collider& ball = *world.Drop({5, 0, 0}, true, 1).Get<Collider>();
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    const Physics& physics = Physics::Current();
    // Overlap takes the poses as given, so it does not matter that the ball really stands at x =
    // 5. The first check shows that the pair does overlap, which gives the two refusals with NaN
    // their meaning.
    for (const Collider* other : {static_cast<const Collider*>(&box), &ball})
    {
        EXPECT_TRUE(physics.Overlap(box, {{0.2f, 0, 0}, {}}, *other, {}));
        EXPECT_FALSE(physics.Overlap(box, {{none, 0, 0}, {}}, *other, {}));
        EXPECT_FALSE(physics.Overlap(box, {{0.2f, 0, 0}, {0, 0, 0, none}}, *other, {}));
    }
}

/// Else what happens would depend on how long the program has been running, and which objects a pool has kept.
TEST(Lookups, ListWhoHasComeFirst)
{
    TestWorld world;
    // Same place and same size, so nothing but the order of arrival can decide which is listed
    // first.
    const BoxCollider &pooled = world.MakeBox({}, Vec3(1)), &other = world.MakeBox({}, Vec3(1));
    const auto first = [] {
        std::vector<Ref<Collider>> found;
        Physics::Current().OverlapSphere({}, 1, {}, found);
        std::vector<Hit> hits;
        Physics::Current().RayCastAll({0, 5, 0}, {0, -1, 0}, 9, {}, hits);
        // The overlap and the ray must agree on the order, although the ray meets both boxes at
        // the same distance.
        EXPECT_EQ(hits.at(0).Collider, found.at(0));
        return found[0];
    };
    EXPECT_EQ(first(), Ref(pooled));
    // Leaving and coming back counts as a new arrival and puts the box behind the other.
    pooled.Object().SetActive(false);
    pooled.Object().SetActive(true);
    EXPECT_EQ(first(), Ref(other));
}

// Puts the same questions by ray, ball, box and body sweep. Casts must list what they meet by
// distance, overlaps in the order in which things were added, and both must obey layers and the
// choice about triggers.
TEST(Lookups, ListAllThatTheyMeet)
{
    TestWorld world;
    const Physics& physics = Physics::Current();
    std::map<int, std::string> names;
    const auto add = [&](const char* name, Vec3 position) -> BoxCollider& {
        BoxCollider& box = world.MakeBox(position, {2, 2, 2});
        names[box.InstanceId()] = name;
        return box;
    };
    add("crate", {8, 0, 0}).Object().Add<RigidBody>();
    add("wall", {4, 0, 0});
    add("pool", {12, 0, 0}).SetTrigger(true);
    add("aside", {4, 5, 0});
    RigidBody& shell = add("shell", {-8, 0, 0}).Object().Add<RigidBody>();
    // The nose is a trigger that sticks out to x = -6, one metre ahead of the shell's own front.
    // The sweep has to start from it, and must not report the shell's own parts.
    BoxCollider& nose = add("nose", {-7, 0, 0});
    nose.SetTrigger(true);
    nose.GetTransform().SetParent(&shell.GetTransform());

    // Its length is 2 on purpose: it must not change any distance.
    const Vec3 way{2, 0, 0};

    const struct
    {
        const char* Name;
        std::function<void(const LookFor& what, std::vector<Hit>& hits)> Ask;
        float Front; // x of what arrives first
    } casts[] = {
        {"ray", [&](auto& what, auto& hits) { physics.RayCastAll({}, way, 20, what, hits); }, 0},
        {"ball", [&](auto& what, auto& hits) { physics.SphereCastAll({}, 0.5f, way, 20, what, hits); }, 0.5f},
        {"box", [&](auto& what, auto& hits) { physics.BoxCastAll({}, Vec3(0.5f), {}, way, 20, what, hits); }, 0.5f},
        {"body", [&](auto& what, auto& hits) { shell.SweepAll(way, 30, what, hits); }, -6},
    };

    const struct
    {
        LookFor What;
        std::string Met, Overlapped;
    } cases[] = {
        {{}, "wall 3, crate 7, ", "crate wall "},
        {{.Triggers = Triggers::Include}, "wall 3, crate 7, pool 11, ", "crate wall pool "},
        {{.Triggers = Triggers::Only}, "pool 11, ", "pool "},
        {{.Layers = LayerMask::Of({5}), .Triggers = Triggers::Include}, "", ""},
    };

    for (const auto& [what, met, overlapped] : cases)
    {
        std::vector<Hit> hits;
        for (const auto& [name, ask, front] : casts)
        {
            // The list still holds the hits of the cast before, so each query has to replace its
            // contents and not add to them.
            ask(what, hits);
            std::string found;
            // Adding the front turns a distance into the x of the face that was met: the ball
            // travels 2.5 and has its front at 0.5, which gives 3 for the wall. Three digits hide
            // rounding errors.
            for (const Hit& hit : hits)
                found += fmt::format("{} {:.3g}, ", names[hit.Collider.InstanceId()], hit.Distance + front);
            EXPECT_EQ(found, met) << name;
        }
        std::vector<Ref<Collider>> colliders;
        const auto tell = [&] {
            std::string found;
            for (const Ref<Collider>& collider : colliders)
                found += names[collider.InstanceId()] + " ";
            return found;
        };
        // Reaches from x = 4.5 to 11.5 and so cuts into the wall, which ends at 5, and the pool,
        // which begins at 11. Turned by 90 degrees it lies along z and only the crate is left.
        physics.OverlapBox({8, 0, 0}, {3.5f, 0.1f, 0.1f}, {}, what, colliders);
        EXPECT_EQ(tell(), overlapped);
        physics.OverlapBox({8, 0, 0}, {3.5f, 0.1f, 0.1f}, AngleAxis(90, Axis::Up), what, colliders);
        EXPECT_EQ(tell(), overlapped.starts_with("crate") ? "crate " : "") << "across the way";
    }
}

} // namespace
