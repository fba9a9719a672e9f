/*
 * Checks the bots: which projectile they choose, how a published document retunes their
 * difficulty, and when they send an emoji. The first test feeds its own draws to Random and the
 * last steps the application, so chance and time are fixed. The middle one runs the loader against
 * a registry and then reads both the configs and the log.
 */
#include "engine/host/Application.h"
#include "game/levels/bots/BotEmojiBehavior.h"
#include "game/levels/bots/BotProjectileSelector.h"
#include "game/levels/bots/RemoteBotDifficultyConfigLoader.h"
#include "tests/support/Publisher.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

class Fuse : public BaseProjectileContactBehaviorConfig
{};

OpponentProjectileSetup Projectile(double damage, bool isDirect)
{
    const auto config = std::make_shared<ProjectileConfig>();
    // A projectile counts as direct when it has no contact behaviour.
    if (!isDirect) config->ContactBehavior = std::make_shared<Fuse>();
    return {config, damage};
}

TEST(Bots, ChangeTheirProjectileNowAndThen)
{
    Random random(1);
    const Subscription current = Random::MakeCurrent(random);
    BotDifficultyConfig difficulty;
    difficulty.DirectFireDistance = 15;
    difficulty.ProjectileSwitch = std::make_shared<BotProjectileSwitchConfig>();
    difficulty.ProjectileSwitch->Tiers = {{0.1f, 1, {0.5f, 0.5f}}};
    OpponentEntitySetup setup;
    // The strongest does 30 but is not direct, so at a near distance the 20 at index 2 is chosen.
    setup.Projectiles = {Projectile(10, true), Projectile(30, false), Projectile(20, true)};
    BotProjectileSelector selector(setup, difficulty);

    // While far, the chance to change grows by 0.5 with each turn that keeps the projectile: 0.6
    // fails against 0.5, then 0.9 passes against 1. The next draw picks among the two others, so
    // 0.75 after choice 0 takes index 2, and a last one draws the new step. A distance of 10 is
    // under DirectFireDistance and passes over the chance.
    const struct
    {
        float Distance;
        std::vector<double> Draws;
        int Choice;
        std::string Why;
    } turns[] = {
        {30, {0.1, 0}, 0, "the first choice, and a new step"},
        {30, {0.6}, 0, "half a chance to change"},
        {30, {0.9, 0.75, 0}, 2, "a sure change, never to the same one"},
        {30, {0.2, 0.6, 0}, 1, ""},
        {10, {0}, 2, "near, the strongest that goes off on contact"},
        {10, {}, 2, "which stays, without a draw"},
        {30, {0.9}, 2, "its chance to change begins anew"},
    };

    for (const auto& [distance, draws, choice, why] : turns)
    {
        std::vector<double> fed = draws;
        // No turn has 0.25 among its own draws, so if SelectNext takes one too many or too few,
        // the Double below gives something else.
        fed.push_back(0.25); // must be left
        random.Feed(fed);
        EXPECT_EQ(selector.SelectNext(distance), choice) << why;
        EXPECT_EQ(random.Double(), 0.25) << why;
    }
}

TEST(Bots, AreTunedFromAfarAsAWholeOrNotAtAll)
{
    // Several faulty documents begin with a good entry that sets easy to 30. The expected 45 shows
    // that nothing is applied until the whole document has passed, AimStyles included.
    const struct
    {
        std::string Document;
        float Easy, Hard; // angular speeds; 45 at first
        std::string Error;
    } cases[] = {
        {R"({"Entries":[]})", 45, 45, ""},
        {R"({"Entries":[{"Key":"easy","AngularSpeed":30},{"Key":"hard","AimStyleWeights":[{"Key":"calm","Weight":2}]}]})",
         30, 45, ""},
        {R"({"AimStyles":[]})", 45, 45, "Entries"},
        {R"({"Entries":[{"Key":"easy","AngularSpeed":30,"Speed":1}]})", 45, 45, "Speed"},
        {R"({"Entries":[{"Key":"easy","AngularSpeed":null}]})", 45, 45, "AngularSpeed"},
        {R"({"Entries":[{"Key":"easy","ArsenalSizeOptions":[{"WeaponTypesCount":2.0,"Weight":1}]}]})", 45, 45,
         "Expected an integer at Entries[0].ArsenalSizeOptions[0].WeaponTypesCount."},
        {R"({"Entries":[{"Key":"easy","AngularSpeed":30},{"Key":"hard","AngularSpeed":0.005}]})", 45, 45,
         "Bot difficulty remote config: Entries[1] ('hard'): AngularSpeed and AngularEpsilon must be finite and at "
         "least 0.01."},
        {R"({"Entries":[{"Key":"easy","AngularSpeed":30},{"Key":"easy"}]})", 45, 45,
         "Entries[1] requires a unique nonempty Key."},
        {R"({"Entries":[{"Key":"Easy"}]})", 45, 45, "Entries[0].Key: unknown bot difficulty key 'Easy'."},
        {R"({"Entries":[{"Key":"easy","AimStyleWeights":[{"Key":"wild","Weight":1}]}]})", 45, 45,
         "Entries[0].AimStyleWeights[0] requires a known style Key."},
        {R"({"Entries":[{"Key":"easy","AngularSpeed":30}],"AimStyles":[{"Key":"calm","MaxAimDuration":0}]})", 45, 45,
         "AimStyles[0] ('calm'): MaxAimDuration must be finite and at least 0.1 seconds."},
    };

    for (const auto& [document, easySpeed, hardSpeed, error] : cases)
    {
        SCOPED_TRACE(document);
        // Made anew for each document, since a good one changes the configs in place.
        const auto easy = std::make_shared<BotDifficultyConfig>("Easy"),
                   hard = std::make_shared<BotDifficultyConfig>("Hard");
        RemoteConfig registry("Keys");
        // Keys are matched by exact case: "easy" is known, while "Easy", the name of the config,
        // is not.
        registry.BotDifficulties = {{"easy", easy}, {"hard", hard}};
        registry.BotAimStyles = {{"calm", std::make_shared<BotAimStyleConfig>("Calm")}};
        // The document must be published and the log listening before the loader runs.
        const Publisher publisher("BotDifficulty", document);
        const LogCapture log;
        RemoteBotDifficultyConfigLoader(registry).OnEntryPointLoading().Result();
        EXPECT_EQ(easy->AngularSpeed, easySpeed);
        EXPECT_EQ(hard->AngularSpeed, hardSpeed);
        std::string logged;
        for (const auto& entry : log.Entries())
            logged += entry.Text + "\n";
        // An empty error is found in any text, so this line is the one that demands a silent log.
        EXPECT_EQ(logged.empty(), error.empty()) << logged;
        EXPECT_NE(logged.find(error), std::string::npos) << logged;
    }
}

TEST(Bots, ChatByPriorityAndFallSilentAfterEachEmoji)
{
    Application application;
    const RestrictionsProcessor restrictions{All<IRestrictionProcessor>()};
    EmojiSystem emojis{EmojisConfig(), restrictions};
    emojis.OnGameplayStarted();
    std::string said;
    const Subscription listener =
        emojis.Sent.Subscribe([&](const EmojiMessage& message) { said += message.Emoji->Name(); });

    // Both ends of the delay are 1, so a reaction is said one second after its trigger. A most of
    // 1 lets "b" be said once a battle.
    const auto reaction = [](BotEmojiTrigger trigger, const char* emoji, int most = 0) {
        return BotEmojiReaction{trigger, 1, {1, 1}, most, 1, {{std::make_shared<EmojiConfig>(emoji)}}};
    };
    const auto style = std::make_shared<BotEmojiStyleConfig>();
    style->Cooldown = {5, 5};
    style->Reactions = {reaction(BotEmojiTrigger::BattleStarted, "b", 1), reaction(BotEmojiTrigger::WasHit, "h"),
                        reaction(BotEmojiTrigger::OpponentEmoji, "e"), reaction(BotEmojiTrigger::Lost, "l")};
    const auto bot = std::make_shared<BotEmojiBehavior>(Ref<GameEntityScope>(), style, emojis);

    // After an emoji the bot is silent for 5 seconds. "b" is sent about 1 second in, so the hit at
    // 2 falls into the silence, while the hit at 9 is free and replaces the casual reaction still
    // waiting. Lost comes at 11, within the silence after "h", and is said all the same.
    const struct
    {
        BotEmojiTrigger Trigger;
        BotEmojiPriority Priority;
        int Seconds; // until the next one
        std::string Said;
    } events[] = {
        {BotEmojiTrigger::BattleStarted, BotEmojiPriority::Casual, 0, ""},
        {BotEmojiTrigger::OpponentEmoji, BotEmojiPriority::Casual, 2, "b"}, // gives way
        {BotEmojiTrigger::WasHit, BotEmojiPriority::Shot, 5, "b"},          // in the silence
        {BotEmojiTrigger::BattleStarted, BotEmojiPriority::Casual, 2, "b"}, // once a battle
        {BotEmojiTrigger::OpponentEmoji, BotEmojiPriority::Casual, 0, "b"},
        {BotEmojiTrigger::WasHit, BotEmojiPriority::Shot, 2, "bh"},       // takes its place
        {BotEmojiTrigger::Lost, BotEmojiPriority::Terminal, 2, "bhl"},    // breaks the silence
        {BotEmojiTrigger::HitOpponent, BotEmojiPriority::Shot, 9, "bhl"}, // no reaction to that
    };

    for (const auto& [trigger, priority, seconds, expected] : events)
    {
        bot->React(trigger, priority);
        for (int step = 0; step < seconds * 10; step++)
            application.Step(0.1);
        EXPECT_EQ(said, expected);
    }
    // The emoji passed in is sent in place of the "e" from the style.
    const auto received = std::make_shared<EmojiConfig>("m");
    bot->React(BotEmojiTrigger::OpponentEmoji, BotEmojiPriority::Casual, received);
    application.Step(1);
    application.Step(0.1);
    EXPECT_EQ(said, "bhlm") << "the player's own";
    // Once the match is over, the system refuses even an emoji it has just sent.
    emojis.OnGameplayFinished(MatchOutcome::PlayerWon);
    EXPECT_FALSE(emojis.TrySend({}, received));
}

} // namespace
