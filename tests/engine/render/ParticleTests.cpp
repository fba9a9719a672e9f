/*
 * Steps an application by fixed amounts of time and compares what particle systems and trails hold
 * afterwards with exact counts and lengths. The fixture supplies the application and a quiet,
 * short-lived system, on which a test sets the few values its numbers follow from. One table
 * covers lifetimes and stopping; the other tests cover children, particles read and written back,
 * random numbers and trails. Results depend on the order of settings, steps and checks, as the
 * objects age when a test calls Step.
 */
#include "engine/host/Application.h"
#include "engine/render/particles/ParticleRenderer.h"
#include "engine/render/particles/TrailRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <array>
#include <cmath>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

class ParticleTests : public testing::Test
{
protected:
    /// Its particles live a bit longer than half a second and stand still. It emits nothing by itself.
    ParticleSystem& Create(const std::string& name = "Particles")
    {
        ParticleSystem& system = Scenes::Current().Active().Create(name).Add<ParticleSystem>();
        system.Duration = 1;
        system.Loop = false;
        system.RateOverTime = 0;
        // Just over two quarters of a second: a particle born at 0 still counts after 0.5 and is
        // gone after 0.75, with no tie at exactly 0.5.
        system.StartLifetime = 0.51f;
        system.StartSpeed = 0;
        return system;
    }

    // Googletest builds the fixture anew for each test, so no objects carry over from one test to
    // the next.
    Application application;
};

// One row of the table: a change to the system from Create and what must follow. The length of
// Counts also sets how many quarters are played.
struct Life
{
    const char* Name;
    std::function<void(ParticleSystem&)> Prepare;
    std::vector<int> Counts; // after each quarter of a second
    int StoppedAfter;        // as many quarters; 0 is never
};

TEST_F(ParticleTests, LiveAsLongAsTheirSystemSays)
{
    // In the first row 8 a second gives 2 particles a quarter. Each lives through two checks, so
    // the count levels off at 4; emission ends at second 1, leaving 2 after quarter 5 and none
    // after quarter 6, which is when the system stops.
    const Life lives[] = {
        {"rate", [](ParticleSystem& s) { s.RateOverTime = 8; }, {2, 4, 4, 4, 2, 0}, 6},
        {"rate, looping",
         [](ParticleSystem& s) {
             s.RateOverTime = 8;
             s.Loop = true;
         },
         {2, 4, 4, 4, 4, 4, 4},
         0},
        {"burst", [](ParticleSystem& s) { s.Bursts = {{0, 5}, {0.3f, 2}}; }, {5, 7, 2, 0}, 4},
        {"burst in each round",
         [](ParticleSystem& s) {
             // A round lasts three quarters. The burst at 0 is gone at 0.75, and the burst of the
             // next round, due at that very moment, first shows in quarter 4.
             s.Bursts = {{0, 5}};
             s.Loop = true;
             s.Duration = 0.75f;
         },
         {5, 5, 0, 5, 5, 0, 5},
         0},
        {"full",
         [](ParticleSystem& s) {
             s.RateOverTime = 1000;
             // The limit holds the count at 3 however high the rate is, and places that become
             // free are filled again while emission lasts.
             s.MaxParticles = 3;
         },
         {3, 3, 3, 3, 0},
         5},
        {"emission switched off",
         [](ParticleSystem& s) {
             s.RateOverTime = 8;
             // Emit works even so. The particles are gone by quarter 3, but the system stops in
             // quarter 4, when its Duration of 1 is over.
             s.EmissionEnabled = false;
             s.Emit(3);
         },
         {3, 3, 0, 0},
         4},
    };
    for (const Life& life : lives)
    {
        ParticleSystem& system = Create(life.Name);
        life.Prepare(system);
        int stopped = 0, quarter = 0;
        // The handler notes the quarter being played, so the counter has to go up before Step and
        // not after it.
        const Subscription subscription = system.Stopped.Subscribe([&] { stopped = quarter; });
        for (const int count : life.Counts)
        {
            quarter++;
            application.Step(0.25);
            EXPECT_EQ(system.ParticleCount(), count) << life.Name << ", quarter " << quarter;
        }
        EXPECT_EQ(stopped, life.StoppedAfter) << life.Name;
        EXPECT_EQ(system.IsPlaying(), life.StoppedAfter == 0) << life.Name;
        EXPECT_EQ(system.IsAlive(), life.StoppedAfter == 0) << life.Name;
    }
}

TEST_F(ParticleTests, StopWithTheirChildrenInTwoWays)
{
    ParticleSystem& fire = Create("Fire");
    SceneObject& below = Scenes::Current().Active().Create("Smoke", fire.Object());
    // Keeps the component's own defaults, unlike fire; they yield 5 particles in half a second.
    ParticleSystem& smoke = below.Add<ParticleSystem>();
    fire.Loop = true;
    application.Step(0.5);
    EXPECT_EQ(smoke.ParticleCount(), 5);

    fire.Stop();
    application.Step(0.5);
    // Stop reaches the child too: it emits nothing new, but the 5 particles it has live on.
    EXPECT_EQ(smoke.ParticleCount(), 5);
    EXPECT_FALSE(smoke.IsPlaying());
    // Fire itself neither plays nor has particles, so it is alive only through the smoke below it.
    EXPECT_TRUE(fire.IsAlive());
    EXPECT_EQ(fire.ParticleCount(), 0);

    fire.Play();
    fire.StopAndClear();
    // StopAndClear removes the children's particles as well, otherwise the smoke would still keep
    // fire alive.
    EXPECT_FALSE(fire.IsAlive());

    fire.Play();
    application.Step(0.5);
    // Again 5 and not 10, as nothing is left from before the clearing.
    EXPECT_EQ(smoke.ParticleCount(), 5);
    below.SetActive(false);
    EXPECT_EQ(smoke.ParticleCount(), 0);
}

TEST_F(ParticleTests, TakeWhatIsWrittenBack)
{
    ParticleSystem& debris = Create();
    debris.MaxParticles = 4;
    debris.Gravity = 10;
    // The limit is 4, so the fifth call returns false and adds nothing. No Lifetime is given, so
    // the system's 0.51 applies.
    for (int i = 0; i < 5; i++)
        EXPECT_EQ(debris.Emit({.Position = Vec3(0, static_cast<float>(i), 0), .Velocity = Vec3(1, 0, 0)}), i < 4);
    EXPECT_EQ(debris.ParticleCount(), 4);

    std::array<Particle, 10> buffer;
    ASSERT_EQ(debris.GetParticles(buffer), 4);
    // A negative lifetime marks a particle as over. It still counts after SetParticles and goes in
    // the next step.
    buffer[1].Lifetime = buffer[2].Lifetime = -1;
    debris.SetParticles({buffer.data(), 4});
    EXPECT_EQ(debris.ParticleCount(), 4);

    application.Step(0.1);
    ASSERT_EQ(debris.GetParticles(buffer), 2);
    // The particle that began at height 3 has moved up to index 1. Gravity changes the velocity
    // before the position: -10 * 0.1 = -1, then 3 - 1 * 0.1 = 2.9.
    EXPECT_EQ(buffer[1].Position, Vec3(0.1f, 2.9f, 0));
    EXPECT_FLOAT_EQ(buffer[1].Lifetime, 0.41f);
}

TEST_F(ParticleTests, DrawNoSharedRandomNumbersAndActWhenTheyAreOver)
{
    // The first number of seed 7. If the systems took even one from the shared generator, the last
    // check would see a later number.
    const float expected = Random(7).Value();
    Random shared(7);
    const Subscription use = Random::MakeCurrent(shared);
    const Ref<ParticleSystem> gone = Create("Gone"), asleep = Create("Asleep");
    gone->StopAction = ParticleStopAction::Destroy;
    asleep->StopAction = ParticleStopAction::Deactivate;
    gone->Shape.Kind = asleep->Shape.Kind = ParticleShapeKind::Sphere;
    // The size of the burst, from 5 to 10, and the places in the sphere both call for random
    // numbers.
    gone->Bursts = asleep->Bursts = {{0, {5, 10}}};
    for (int i = 0; i < 5; i++)
        application.Step(0.25);
    // The reference turns false once its object is destroyed; the deactivated one can still be
    // reached.
    EXPECT_FALSE(gone);
    EXPECT_FALSE(asleep->Object().IsActive());
    EXPECT_EQ(Random::Current().Value(), expected);
}

TEST_F(ParticleTests, TrailsAreAsLongAsTheirTimeAndForgetWhereTheyWere)
{
    SceneObject& shell = Scenes::Current().Active().Create("Shell");
    TrailRenderer& trail = shell.Add<TrailRenderer>();
    trail.Seconds = 0.5f;
    trail.PointDistance = 0.5f;
    const auto fly = [&](int steps, float distance) {
        for (int i = 0; i < steps; i++)
        {
            shell.GetTransform().SetPosition(shell.GetTransform().Position() + Vec3(distance, 0, 0));
            application.Step(0.1);
        }
    };
    fly(10, 1);
    // One unit per 0.1 seconds for the last 0.5 seconds makes 5 units, though the shell has flown
    // 10.
    EXPECT_NEAR(trail.WorldBounds().Size().x, 5, 0.2);
    fly(20, 0);
    // Two seconds at rest are longer than the trail's time, so all of its length has run out.
    EXPECT_LT(trail.WorldBounds().Size().x, 0.2);

    shell.SetActive(false); // as pools do
    shell.GetTransform().SetPosition({100, 0, 0});
    shell.SetActive(true);
    fly(1, 1);
    // One step after the return there is nothing to draw yet. A trail that remembered its old
    // place would stretch from about 10 to 101.
    EXPECT_FALSE(trail.HasContent());
    fly(1, 1);
    EXPECT_NEAR(trail.WorldBounds().Size().x, 1, 0.2);
}

} // namespace
