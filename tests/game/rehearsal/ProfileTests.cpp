/*
 * Checks what the player's profile counts and keeps: shots, hits, wins, names, streaks, the avatar
 * and the shown id. Battles are scripts of words that drive the action tracker and the statistics
 * directly, and their counts are read after a restart, so saving is tested too. Profile() looks up
 * its manager at each call, because a restart comes between uses.
 */
#include "engine/core/Files.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"
#include "game/meta/profile/PlayerIdProvider.h"
#include "game/meta/profile/PlayerProfileStatisticsSystem.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CareerGame.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <sstream>

using namespace KV;

namespace
{

constexpr CombatActor Player{7, true}, Opponent{8, false};

class Profiles : public testing::Test
{
protected:
    PlayerProfileDataManager& Profile() const { return game.Get<PlayerProfileDataManager>(); }

    Application application;
    RehearsalStage stage;
    CareerGame game{[](Builder& builder) {
        builder.Add<CombatActionTracker>();
        builder.Add<PlayerProfileStatisticsSystem>(Lifetime::Scoped);
    }};
};

/// Each script is a battle with one shot.
TEST_F(Profiles, CountShotsAndWhatTheyHit)
{
    // A shot counts once it is sealed between start and win, and has at most one hit however often
    // it strikes. Later fire still makes its shot a hit, but no damage, damage to oneself and
    // cancelled shots don't. A second start after a win counts nothing more.
    const struct
    {
        const char *Script, *Counted; // shots, hits, wins
    } cases[] = {
        {"start shot seal", "1 0 0"},
        {"start shot hit hit seal win", "1 1 1"},
        {"start shot seal fire fire", "1 1 0"},
        {"start shot scratch self seal", "1 0 0"},
        {"start shot hit cancel", "0 0 0"},
        {"shot hit seal start", "0 0 0"},
        {"start enemy hit seal", "0 0 0"},
        {"start shot hit win seal fire", "0 0 1"},
        {"start win start shot hit seal", "0 0 1"},
    };

    for (const auto& [script, counted] : cases)
    {
        // Without the old save each script begins at zero.
        game.Saves.Kept.reset();
        game.Restart();
        auto& tracker = game.Get<CombatActionTracker>();
        auto& battle = game.Get<PlayerProfileStatisticsSystem>();
        CombatActionContext shot;
        const auto harm = [&](const CombatActionContext& action, const CombatActor& target, int damage) {
            action.TryRecord(EntityDamageOutcome{action, target, {damage, damage, 100, 100 - damage}});
        };
        std::istringstream steps(script);
        // `shot` is the action begun last, by either side, and later words act on it. A word that
        // matches no line is skipped silently.
        for (std::string step; steps >> step;)
        {
            if (step == "start") battle.OnGameplayStarted();
            if (step == "shot") shot = tracker.Begin(Player);
            if (step == "enemy") shot = tracker.Begin(Opponent);
            if (step == "hit") harm(shot, Opponent, 5);
            if (step == "scratch") harm(shot, Opponent, 0);
            if (step == "self") harm(shot, Player, 5);
            // The effect is an action of its own, tied to the shot by its id.
            if (step == "fire") harm(tracker.BeginEffect(Player, shot.ActionId()), Opponent, 1);
            if (step == "seal") tracker.Seal(shot);
            if (step == "cancel") tracker.Cancel(shot);
            if (step == "win") battle.OnGameplayFinished(MatchOutcome::PlayerWon);
        }
        game.Restart(); // all of it was saved
        EXPECT_EQ(
            fmt::format("{} {} {}", Profile().Shots().Value(), Profile().Hits().Value(), Profile().Wins().Value()),
            counted)
            << script;
    }
}

TEST_F(Profiles, TakeNamesThatOthersCanRead)
{
    const std::string generated = Profile().PublicName();
    EXPECT_TRUE(generated.starts_with("Player#") && generated.size() == 13) << generated;

    // The cases share one profile, so a refused name leaves "Anna" in place. "Seventeen letters"
    // has 17 characters and is refused; " Sixteen letters " has 17 too, but 15 once trimmed.
    const struct
    {
        const char *Given, *Name;
    } cases[] = {
        {"  Anna ", "Anna"},
        {"   ", "Anna"},
        {"a\tb", "Anna"},
        {"Seventeen letters", "Anna"},
        {" Sixteen letters ", "Sixteen letters"},
        {"yOU", "You"},
    };

    for (const auto& [given, name] : cases)
    {
        EXPECT_EQ(Profile().TrySetName(given), Profile().IsValidName(given));
        EXPECT_EQ(Profile().Name().Value(), name) << given;
    }
    EXPECT_EQ(Profile().PublicName(), generated);
}

TEST_F(Profiles, CountStreaksAndKeepTheFace)
{
    // The current streak runs 1, 2, 0, 1, so the longest stays 2.
    for (const bool isWin : {true, true, false, true})
        Profile().RecordBattleResult(isWin);
    EXPECT_TRUE(Profile().TrySetAvatar("Owl"));
    EXPECT_FALSE(Profile().TrySetAvatar("Dragon"));
    game.Get<PersistenceManager>().Save();
    game.Restart();
    EXPECT_EQ(Profile().CurrentWinStreak().Value(), 1);
    EXPECT_EQ(Profile().LongestWinStreak().Value(), 2);
    EXPECT_EQ(Profile().Avatar().Value()->Id(), "Owl");
    // A number that fits no avatar still gives one.
    EXPECT_EQ(game.Get<AvatarsConfig>().GetByNumber(-1)->Id(), "Robot");
}

TEST_F(Profiles, ShowAnIdThatIsNoKey)
{
    // Each call uses a new provider, so the id can't merely be remembered by the object.
    const std::string id = PlayerIdProvider().PlayerId();
    EXPECT_EQ(id.size(), 16U);
    EXPECT_EQ(PlayerIdProvider().PlayerId(), id);
    EXPECT_EQ(ReadFile(application.DataFolder() / "DeviceSecret")->find(id), std::string::npos);
}

} // namespace
