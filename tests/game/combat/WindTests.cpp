/*
 * Checks how the wind chooses its strength, changes it from turn to turn, tells its listeners and
 * bends a shot. The fixture holds the settings, the shooting config and the level's places. A test
 * alters these first and then calls Begin, which builds a new WindSystem from them with a fixed
 * sequence of random draws. After that, OnPlayerTurnStarted drives the wind and Current shows its
 * state.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/host/Application.h"
#include "engine/scene/Scenes.h"
#include "game/combat/wind/WindSystem.h"
#include "game/combat/wind/WindTrajectoryEvaluator.h"
#include "tests/support/Author.h"

#include <functional>
#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

class WindTests : public testing::Test
{
protected:
    /// All random draws are `draws`, then 0.5.
    WindSystem& Begin(const WindWeatherConfig& weather, std::vector<double> draws = {})
    {
        // The weather is copied here, so changing the argument after Begin has no effect.
        settings.Weathers = {std::make_shared<WindWeatherConfig>(weather)};
        level = std::make_unique<EffectiveWindSettings>(settings);
        // With a single weather the choice is settled, but it still takes a draw. Without this
        // zero, the first of the test's draws would be spent on it and the strengths would shift
        // by one.
        draws.insert(draws.begin(), 0); // the weather
        // Must come before Initialize, which already draws the weather and the strength.
        Random::Current().Feed(std::move(draws));
        wind = std::make_shared<WindSystem>(*level, shooting, restrictions, places);
        wind->Initialize();
        return *wind;
    }

    float Strength() const { return wind->Current().Value().SignedYawDeflectionDegrees; }

    // Declared before `places`, whose initializer creates an object in the current scenes.
    Application application;
    WindSettings settings{.ActivityRestrictions = {}, .WindyLevelProbability = 1};
    ShootingConfig shooting;
    BoolRestrictionProcessor processor;
    RestrictionsProcessor restrictions{All<IRestrictionProcessor>({static_cast<IRestrictionProcessor*>(&processor)})};
    LevelConfigurator& places = [] -> LevelConfigurator& {
        SceneObject& object = Scenes::Current().Active().Create("Places");
        auto& made = object.Add<LevelConfigurator>();
        Author(made, "playerSpawn", Ref(object.Add<SpawnPoint>()));
        return made;
    }();
    std::unique_ptr<EffectiveWindSettings> level;
    std::shared_ptr<WindSystem> wind;
};

TEST_F(WindTests, KeepsItsStrengthWithinWhatPlayersCanCorrect)
{
    // The raw strength is the low end plus Draw times the width of the range: -10 + 0.8 * 15 = 2,
    // which the least magnitude then raises to 5. In the third case -10 + 0.2 * 15 = -7 is kept
    // although the least is 8, because that minimum is reported as invalid and not applied.
    const struct
    {
        RangeValue Yaw, Weather;
        float Least;
        double Draw; // the place of the raw strength in the range
        float Strength;
        const char* Warning;
    } cases[] = {
        {{-45, 45}, {0, 8}, 0, 0.5, 4, ""},
        {{-45, 45}, {-10, 5}, 5, 0.8, 5, ""}, // 2, raised to the least
        {{-45, 45}, {-10, 5}, 8, 0.2, -7, "invalid minimum strength magnitude"},
        {{-45, 45}, {0, 8}, 4, 0, 4, ""}, // blows to the only side there is
        {{-15, 30}, {16, 16}, 0, 0, 15, "clamped from 20 to 15 degrees"},
        {{-45, 45}, {30, 30}, 0, 0, 20, "exceeds the effective signed range of [-20, 20]"},
        {{-45, 0}, {5, 5}, 0, 0, 0, "clamped from 20 to 0"},
    };

    for (const auto& c : cases)
    {
        const LogCapture log;
        // The narrower side of the yaw limit caps the wind, and 20 degrees caps it in any case. So
        // {-15, 30} turns 16 into 15, {-45, 45} turns 30 into 20, and {-45, 0} leaves no wind at
        // all.
        shooting.YawLimit = c.Yaw;
        Begin({.StrengthDegrees = c.Weather, .MinimumStrengthMagnitudeDegrees = c.Least}, {c.Draw});
        EXPECT_NEAR(Strength(), c.Strength, 0.001f) << c.Warning;
        // Cases without a warning must log nothing; the others must log something that contains
        // it.
        EXPECT_EQ(log.Entries().empty(), *c.Warning == 0) << c.Warning;
        EXPECT_TRUE(log.Entries().empty() || log.Contains(c.Warning)) << c.Warning;
    }
}

TEST_F(WindTests, StepsWithThePlayersTurnsFromTheSecondOn)
{
    // The start is -10 + 0.95 * 20 = 9.
    Begin({.StrengthDegrees = {-10, 10}, .StrengthChangeDegrees = {2, 5}, .StrengthChangeProbability = 1},
          {0.95, 1, 0});
    EXPECT_NEAR(Strength(), 9, 0.001f);
    // The first turn belongs to the strength chosen at the start, so nothing changes, even with a
    // change probability of 1.
    wind->OnPlayerTurnStarted();
    EXPECT_NEAR(Strength(), 9, 0.001f);
    wind->OnPlayerTurnStarted(); // towards 10, which is nearer than the least step
    EXPECT_NEAR(Strength(), 9, 0.001f);
    // The drawn strength is farther away than the greatest step, so the wind moves by that step of
    // 5, from 9 to 4.
    wind->OnPlayerTurnStarted();
    EXPECT_NEAR(Strength(), 4, 0.001f);
}

TEST_F(WindTests, ReachesEverybodyWhoWatchesIt)
{
    Begin({.StrengthDegrees = {-10, 10}, .StrengthChangeDegrees = {2, 5}, .StrengthChangeProbability = 1}, {0.95, 0});
    const LogCapture log;
    float shown = 0;
    // Subscribes ahead of the sound listener, so that its exception would cut the other one off if
    // it were not caught for each listener.
    const Subscription broken = wind->Current().Subscribe([] { throw Error("No flag."); });
    const Subscription sound =
        wind->Current().Subscribe([&](const WindSnapshot& snapshot) { shown = snapshot.SignedYawDeflectionDegrees; });
    // Two turns are needed, as the first one leaves the strength at 9.
    wind->OnPlayerTurnStarted();
    wind->OnPlayerTurnStarted();
    EXPECT_NEAR(shown, 4, 0.001f);
    EXPECT_TRUE(log.Contains("A listener of the wind failed: No flag."));
}

TEST_F(WindTests, BlowsToTheRightOfWhoLooksAlongTheSpawn)
{
    Begin({.StrengthDegrees = {10, 10}});
    // An unturned spawn looks along z, which makes x its right.
    EXPECT_GT(wind->Current().Value().WorldDirection.x, 0.99f);
    const Vec3 gravity(0, -9.81f, 0);
    // The deflection is seen from the shooter: the same wind pushes to the right when looking
    // along the spawn and to the left when looking back. Along the x axis it blows in line with
    // the shot and has no sideways part, so the snapshot is inactive.
    EXPECT_NEAR(wind->CreateShotSnapshot({0, 0, 1}, gravity).LocalYawDeflectionDegrees(), 10, 0.001f);
    EXPECT_NEAR(wind->CreateShotSnapshot({0, 0, -1}, gravity).LocalYawDeflectionDegrees(), -10, 0.001f);
    EXPECT_FALSE(wind->CreateShotSnapshot({1, 0, 0}, gravity).IsActive());

    const WindShotSnapshot shot(true, 10, 40);
    // Half the reference distance gives slightly more than half the angle: the tangent grows with
    // distance, and atan(tan(10°) * 20 / 40) is about 5.04°.
    EXPECT_NEAR(WindTrajectoryEvaluator::GetDeflectionDegrees(shot, 20), 5.04f, 0.01f);
    const BallisticTrajectory flight{{}, {0, 10, 20}, gravity};
    // After 2 s the straight flight is 40 m away horizontally, just the reference distance, so the
    // full 10 degrees apply: 40 * sin(10°) is about 6.95 m to the side. The height stays the same
    // because the path is turned about the vertical.
    const Vec3 bent = WindTrajectoryEvaluator::GetPosition(flight, 2, shot), straight = flight.GetPosition(2);
    EXPECT_NEAR(bent.x, Length(Vec3(straight.x, 0, straight.z)) * std::sin(ToRadians(10)), 0.001f);
    EXPECT_EQ(bent.y, straight.y);
}

TEST_F(WindTests, SaysWhatIsWrongAndGoesOn)
{
    const auto never = std::make_shared<BoolRestriction>();

    // IsAvailable and Blows differ where the feature is on but the level has no wind, as with a
    // probability of 0 or without a weighted weather. A restriction on yaw is reported, while one
    // on the activity itself turns the wind off silently.
    const struct
    {
        const char* Warning;
        std::function<void(WindWeatherConfig&)> Break;
        bool IsAvailable, Blows;
    } cases[] = {
        {"Wind reference deflection distance must be positive. The minimum runtime value will be used.",
         [this](auto&) { settings.ReferenceDeflectionDistance = 0; }, true, true},
        {"Player spawn aim forward is parallel to gravity. World right will be used as the wind axis.",
         [this](auto&) { places.GetTransform().SetRotation(AngleAxis(90, Axis::Right)); }, true, true},
        {"Selected wind weather contains a negative strength change. Runtime values will be clamped to zero.",
         [](auto& weather) { weather.StrengthChangeDegrees = {-1, 5}; }, true, true},
        {"Wind is enabled for the level, but its effective settings contain no weather with a positive weight.",
         [](auto& weather) { weather.Weight = 0; }, true, false},
        {"Wind is disabled because yaw aiming is disabled.", [&](auto&) { shooting.YawRestrictions = {never}; }, false,
         false},
        {"", [&](auto&) { settings.ActivityRestrictions = {never}; }, false, false},
        {"", [this](auto&) { settings.WindyLevelProbability = 0; }, true, false},
    };

    for (const auto& [warning, breakIt, isAvailable, blows] : cases)
    {
        SCOPED_TRACE(warning);
        // Each case breaks something in the shared fixture, so settings, yaw restrictions and the
        // spawn's rotation are restored first. Otherwise a fault would carry over and the count of
        // warnings would be wrong.
        settings = {.ActivityRestrictions = {}, .WindyLevelProbability = 1};
        shooting.YawRestrictions.clear();
        places.GetTransform().SetRotation({});
        WindWeatherConfig weather{.StrengthDegrees = {10, 10}};
        // Has to run before Begin, which copies the weather and derives the effective settings.
        breakIt(weather);

        const LogCapture log;
        const WindSnapshot& wind = Begin(weather).Current().Value();
        EXPECT_EQ(wind.IsFeatureActive, isAvailable);
        EXPECT_EQ(wind.IsBlowing(), blows);
        EXPECT_EQ(wind.WorldDirection, blows ? Axis::Right : Vec3());
        // Holds even in the case that sets the distance to 0, since the runtime replaces it with a
        // positive minimum.
        EXPECT_GT(wind.ReferenceDeflectionDistance, 0);
        EXPECT_EQ(log.Entries().size(), *warning ? 1u : 0u);
        EXPECT_TRUE(!*warning || log.Contains(warning));
    }
}

} // namespace
