/*
 * Checks the numbers that decide how strong computer opponents are, and the refusal of settings
 * that make no sense. Stage points become a profile per level, bot settings become shot phases,
 * spread and projectile tiers, and battle results steer which bot a pool gives. Refused input has
 * to leave the earlier values in place, so the tests look at the config again after failed
 * changes. The last test carries one service through battles, saving and loading, so its steps
 * depend on their order.
 */
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

std::shared_ptr<PlayerProjectileConfig> Projectile()
{
    auto projectile = std::make_shared<PlayerProjectileConfig>();
    projectile->SharedConfig = std::make_shared<ProjectileConfig>();
    return projectile;
}

TEST(OpponentProgression, GrowsEvenlyBetweenItsPoints)
{
    const auto config = std::make_shared<OpponentProgressionConfig>("Campaign");
    config->Points = {{1, 100, 10, 1, 0}, {11, 205, 15, 3, 5}};
    config->BasicProjectile = Projectile();
    config->ProjectileSchedule = {{config->BasicProjectile}};
    const OpponentProgressionProvider provider(config);
    // Level 4 is three tenths of the way from 1 to 11: HP is 100 + 0.3 × 105 = 131.5 and becomes
    // 132, damage 11.5 becomes 12, but the ammo step 1.5 is cut to 1. Rank isn't blended: half
    // way, at level 6, it would be 2, yet it stays 1 until the next point is reached. Past the
    // last point its values hold.
    for (const OpponentProgressionProfile& profile : std::initializer_list<OpponentProgressionProfile>{
             {1, 100, 10, 1, 0}, {4, 132, 12, 1, 1}, {6, 153, 13, 1, 2}, {11, 205, 15, 3, 5}, {900, 205, 15, 3, 5}})
        EXPECT_EQ(provider.Resolve(profile.LevelNumber), profile) << "level " << profile.LevelNumber;
    EXPECT_THROW(provider.Resolve(0), Engine::ArgumentOutOfRangeError);

    const std::string here = "OpponentProgressionConfig 'Campaign': ";
    const std::pair<std::vector<OpponentProgressionPoint>, std::string> broken[] = {
        {{}, "Points must contain at least one point."},
        {{{2, 1, 1, 1, 0}}, "Points[0]: the first stage must be 1."},
        {{{1, 1, 1, 1, 0}, {1, 1, 1, 1, 0}},
         "Points[1]: stage 1 must be greater than the previous stage 1. Change the stage number or reorder the "
         "points."},
        {{{1, 0, 1, 1, 0}}, "Points[0]: HP and basic shot damage must be positive."},
        {{{1, 1, 1, 4, 0}, {2, 1, 1, 3, 0}},
         "Points[1]: rank must be within 1–10 and must not decrease from the previous point (4)."},
        {{{1, 1, 1, 1, 101}},
         "Points[0]: ammo upgrade step must be within 0–100 and must not decrease from the previous point (0)."},
    };
    for (const auto& [points, sentence] : broken)
    {
        try
        {
            config->ApplyProgression(points, config->BasicProjectile, config->ProjectileSchedule);
            ADD_FAILURE() << sentence;
        }
        catch (const Engine::InvalidOperationError& error)
        {
            EXPECT_EQ(error.Sentence(), here + sentence);
        }
    }
    EXPECT_EQ(config->Points.size(), 2) << "nothing of them counts";
    // The only scheduled projectile starts at stage 2 while the points start at 1, which leaves a
    // stage without one.
    EXPECT_THROW(config->ApplyProgression(config->Points, config->BasicProjectile, {{Projectile(), 2}}),
                 Engine::InvalidOperationError)
        << "nobody could shoot at stage 1";
}

TEST(BotDifficulty, FindsTheRightPhaseAndSpread)
{
    BotDifficultyConfig bot("Bot");
    bot.ShotPhases = {{1, {{}}}, {3, {{}}}, {6, {{}}}};
    // The phase is the last one whose FromShot isn't beyond the shot: shot 5 still belongs to the
    // phase from 3, and shot 70 to the one from 6, since the last phase has no end.
    for (const auto& [shot, from] : {std::pair(1, 1), {2, 1}, {3, 3}, {5, 3}, {6, 6}, {70, 6}})
        EXPECT_EQ(bot.GetShotPhase(shot).FromShot, from) << "shot " << shot;
    EXPECT_THROW(bot.GetShotPhase(0), Engine::ArgumentOutOfRangeError);
    // Spread grows in a straight line from 10 to 50: at 30 it is (30 - 10) / (50 - 10) = 0.5, and
    // outside it stays at 0 or 1.
    for (const auto& [distance, share] :
         {std::pair(5.0f, 0.0f), {10.0f, 0.0f}, {30.0f, 0.5f}, {50.0f, 1.0f}, {80.0f, 1.0f}})
        EXPECT_EQ(bot.GetSpreadMultiplier(distance), share);
    // With both ends equal that division would be by zero, so the range has to act as a step at
    // 20.
    bot.SpreadDistanceRange = {20, 20};
    EXPECT_EQ(bot.GetSpreadMultiplier(19), 0);
    EXPECT_EQ(bot.GetSpreadMultiplier(20), 1);

    const BotProjectileSwitchConfig tiers;
    // A tier is reached with a small tolerance: 0.6599 still gets 0.66, but 0.6598 falls to 0.33.
    // A share below 0.33 gets the 0.33 tier too, so there is a tier to read from.
    for (const auto& [share, step] :
         {std::pair(1.0f, 1.0f), {0.8f, 0.66f}, {0.6599f, 0.66f}, {0.6598f, 0.33f}, {0.2f, 0.33f}})
        EXPECT_EQ(tiers.GetTier(share)->DamageShare, step) << share;
}

TEST(BotDifficulty, RefusesWhatNobodyCouldPlayWith)
{
    struct Case
    {
        std::string Sentence;
        std::function<void(BotDifficultySettings&)> Break;
    };

    // Comparisons with NaN are false, so a check for being below 0 or above 1 would let it
    // through; it has to be refused for not being finite.
    constexpr float NaN = std::numeric_limits<float>::quiet_NaN();
    const Case cases[] = {
        {"Arsenal sizes must be unique and positive, with finite positive weights.",
         [](auto& bot) { bot.ArsenalSizeOptions = {{1, 1}, {1, 2}}; }},
        {"At least one shot phase is required.", [](auto& bot) { bot.ShotPhases = {}; }},
        {"Shot phases must start at 1 and have strictly increasing first shot numbers.",
         [](auto& bot) { bot.ShotPhases = {{2, {{}}}}; }},
        {"Phase 2: Variant 1: Shot weight must be finite and greater than zero.",
         [](auto& bot) { bot.ShotPhases = {{1, {{}}}, {2, {{0}}}}; }},
        {"AngularSpeed and AngularEpsilon must be finite and at least 0.01.",
         [](auto& bot) { bot.AngularEpsilon = 0; }},
        {"WindCorrection must contain finite values within [0, 1].", [](auto& bot) { bot.WindCorrection = {0, 1.5f}; }},
        {"BotLandingWaitTimeout must be finite and within [0, 10].", [](auto& bot) { bot.BotLandingWaitTimeout = 25; }},
        {"OwnTurnMovementChance and PlayerShotMovementChance must be finite and within [0, 1].",
         [](auto& bot) { bot.OwnTurnMovementChance = NaN; }},
        {"AimStyles require unique styles with finite positive weights.",
         [](auto& bot) { bot.AimStyles = {{nullptr, 1}}; }},
        {"Automatic arsenals require at least one weighted size option.",
         [](auto& bot) { bot.ArsenalSizeOptions = {}; }},
    };
    for (const Case& test : cases)
    {
        BotDifficultyConfig bot("Bot");
        BotDifficultySettings settings;
        // No case complains about 99, and it differs from the config's own 45. If it showed up
        // after a refused call, settings would have been copied before they were checked in full.
        settings.AngularSpeed = 99;
        test.Break(settings);
        Engine::LogCapture log;
        EXPECT_FALSE(bot.ApplySettings(settings));
        EXPECT_TRUE(log.Contains("Bot difficulty 'Bot': " + test.Sentence)) << test.Sentence;
        EXPECT_EQ(bot.AngularSpeed, 45);
    }
}

TEST(MissionDifficulty, FollowsThePlayerPoolByPool)
{
    Engine::Random random(7);
    const Engine::Subscription drawing = Engine::Random::MakeCurrent(random);
    const auto easy = std::make_shared<BotDifficultyConfig>("Easy"),
               middle = std::make_shared<BotDifficultyConfig>("Middle"),
               hard = std::make_shared<BotDifficultyConfig>("Hard");
    const auto adaptive = std::make_shared<AdaptiveOpponentBotSelector>();
    adaptive->Tiers = {{{{easy}}}, {{{middle}}}, {{{hard}}}};
    const auto weighted = std::make_shared<WeightedOpponentBotSelector>();
    weighted->Difficulties = {{hard}};
    const auto pool = [](const char* name, std::shared_ptr<IOpponentBotSelector> selector) {
        auto config = std::make_shared<OpponentPoolConfig>(name);
        config->BotSelector = std::move(selector);
        return config;
    };
    const auto first = pool("First", adaptive), other = pool("Other", weighted), dummies = pool("Dummies", nullptr);

    MissionDifficultyService service;
    EXPECT_EQ(service.Pick(*first), middle);
    EXPECT_EQ(service.Pick(*other), hard);
    EXPECT_EQ(service.Pick(*dummies), nullptr);
    SaveData saved;
    // First is listed twice but moves once, to 0.525. Neither the weighted pool nor the one
    // without a selector leaves an entry in the save data.
    service.RecordBattle({first, first, other, dummies}, true);
    service.Save(saved);
    ASSERT_EQ(saved.MissionDifficulty.PoolDifficulties.Count(), 1);
    EXPECT_FLOAT_EQ(saved.MissionDifficulty.PoolDifficulties.At("First"), 0.525f) << "once for both places";
    for (int i = 0; i < 9; i++)
        service.RecordBattle({first}, false);
    EXPECT_EQ(service.Pick(*first), easy);

    saved.MissionDifficulty.PoolDifficulties = {{"First", 1.4f}};
    service.Load(saved);
    EXPECT_EQ(service.Pick(*first), hard);
    saved.MissionDifficulty.PoolDifficulties = {{"First", 0.75f}};
    service.Load(saved);
    // With three tiers, 0.75 sits at 0.75 × 2 = 1.5, between middle and hard. Each Pick takes two
    // of the four numbers; 0.4 leads to hard and 0.6 to middle.
    random.Feed({0.4, 0.5, 0.6, 0.5});
    EXPECT_EQ(service.Pick(*first), hard) << "half way between two tiers, by a coin";
    EXPECT_EQ(service.Pick(*first), middle);
}

} // namespace
