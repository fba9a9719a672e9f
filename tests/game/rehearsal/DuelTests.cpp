/*
 * Rehearses duels between players in a running game: the tests execute commands and view-model
 * buttons, let game time pass, and then read screens, data managers and reports. The fixture
 * brings a game to the point where duels are unlocked and opened; Search and Win take a match
 * through its screens, while Lose settles one directly in PvpService. Time moves by hand through
 * Play, WaitFor and Finish, so the order of these calls and of the reads decides what a test sees.
 * The last test does without the fixture and runs two games, one after the other, against one
 * server.
 */
#include "engine/async/Waits.h"
#include "engine/debug/DebugPanel.h"
#include "engine/net/HttpClient.h"
#include "engine/ui/ScrollView.h"
#include "game/core/clock/TrustedClock.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/meta/profile/PlayerNameChangePopup.h"
#include "game/pvp/leagues/AppearWhenSeen.h"
#include "game/pvp/leagues/PvpLeagueChangeScreen.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/leagues/PvpLeaguesScreen.h"
#include "game/pvp/screens/FindPvpMatchCommand.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/pvp/screens/PvpAlertsSystem.h"
#include "game/pvp/screens/PvpResultScreen.h"
#include "game/pvp/screens/PvpScreen.h"
#include "partners/GameServer.h"
#include "partners/MoravelSdk.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

/// Without a battle.
void Lose(PlayedGame& game)
{
    // Both sides get the build of the vehicle selected for duels, because the settling of the
    // match is all that counts here. Select the vehicle that is to be beaten before calling this.
    // A failed ASSERT_TRUE leaves this function but not the test that called it.
    auto& duels = game.Get<PvpService>();
    const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild(duels.SelectedVehicleId());
    const auto opponent = std::make_shared<PvpOpponent>(PvpOpponent{.Build = build});
    ASSERT_TRUE(duels.TryBeginMatch({.Id = "duel", .Player = build, .Opponent = opponent}));
    // The id has to match the one given to TryBeginMatch above.
    duels.CompleteMatch("duel", false);
    game.Play(0.1);
}

// gtest builds a new fixture, and with it a new PlayedGame, for each TEST_F, so a test may change
// level, purse or clock without putting them back.
class Duels : public testing::Test
{
protected:
    Duels()
    {
        game.BeginAndLoad();
        game.Play(3);
        // The level has to be there before the command opens the duels. It also has a later
        // effect: a test that comes back from a battle may first have to claim a
        // PlayerLevelUpScreen.
        game.Get<PlayerProgressionDataManager>().SetLevel(game.Get<PvpService>().GetUnlockLevel());
        game.application.Finish(game.Get<CommandsFactory>().Create<OpenPvpCommand>()->ExecuteAsync());
    }

    // Execute starts the command without waiting for its end, since the match goes on long after
    // this returns. What comes back lets a caller cancel the search or watch IsOpponentFound.
    auto Search()
    {
        game.Get<CommandsFactory>().Create<FindPvpMatchCommand>()->Execute();
        return game.WaitFor<PvpSearchScreen>();
    }

    /// The trophies that the result shows.
    int Win()
    {
        // The path of a won duel: search, battle, a debug command in place of shooting, the claim
        // on the result, and the league screen that follows. A caller gets control back after the
        // league screen has been closed, with further windows possibly still to come.
        Search();
        EXPECT_TRUE(game.WaitFor<GameplayScreen>());
        game.Play(1);
        DebugPanel::Current().Run("Gameplay/DestroyAllOpponents");
        const auto result = game.WaitFor<WinGameScreen>();
        // The trophies are expected as the last reward. The cast gives null for a reward of
        // another kind, and the method then returns 0, so that a comparison with the configured
        // number fails instead of crashing. std::prev needs at least one reward in the list.
        const auto trophies = std::dynamic_pointer_cast<PvpTrophiesRewardViewModel>(*std::prev(result->Rewards.end()));
        result->Claim.Execute();
        const auto league = game.WaitFor<PvpLeagueScreen>();
        league->Close.Execute();
        game.Play(0.1);
        league->Close.Execute();
        return trophies ? trophies->Quantity.Value() : 0;
    }

    PlayedGame game;
};

TEST_F(Duels, LeadFromTheTanksToABattleAndBack)
{
    const auto cancelled = Search();
    cancelled->Cancel.Execute();
    EXPECT_TRUE(game.WaitFor<PvpScreen>());
    EXPECT_FALSE(cancelled->IsOpponentFound.Value());
    // The same game searches again in Win below, so a search that was called off must leave no
    // match open.
    EXPECT_FALSE(game.Get<PvpDataManager>().Data().ActiveMatch);

    // Taken from the config, so that the test holds when the number is tuned.
    const int worth = game.Get<PvpRewardsConfig>().WinTrophies;
    EXPECT_EQ(Win(), worth);
    game.WaitFor<PlayerLevelUpScreen>()->ClaimReward.Execute();
    const auto name = game.WaitFor<PlayerNameChangePopup>(); // he has none of his own yet
    ASSERT_TRUE(name);
    name->Close.Execute();
    EXPECT_TRUE(game.WaitFor<PvpScreen>());
    // One win from a fresh game, so the total equals what that single duel was worth.
    EXPECT_EQ(game.Get<PvpDataManager>().Data().Trophies, worth);

    // The vehicle has just fought; with its repairs finished, the second duel can start without
    // waiting.
    game.Get<PvpDataManager>().FinishRepairsNow();
    Win();
    game.Play(10);
    EXPECT_TRUE(game.WaitFor<PvpScreen>()); // and he isn't asked again
}

/// Also on a device that draws twelve frames a second.
TEST_F(Duels, FindSomebodyWithinThreeSeconds)
{
    // Set before the search, so that the whole of it runs at this rate. Three seconds are then
    // about 36 frames instead of many more, and a search that counted frames rather than time
    // would come too late.
    game.Frame = 1.0 / 12;
    const auto search = Search();
    game.Play(3);
    EXPECT_TRUE(search->IsOpponentFound.Value());
}

/// The settled duel has paid all at once.
TEST_F(Duels, CountWhatTheyPayAsItArrives)
{
    auto& purse = game.Get<InventoryStorage>();
    // A known start, against which the first number seen is compared below.
    purse.Set(ItemType::SoftCurrency, 100, "test");
    const auto& leagues = game.Get<PvpLeaguesConfig>();
    // One trophy short of a threshold: with 300 for the league the player would stand at 299, and
    // a win carries him over it. That is what brings up the PvpLeagueChangeScreen awaited below.
    game.Get<PvpDataManager>().SetTrophies(leagues[3].TrophyThreshold - 1); // he has been paid for none yet

    const auto& panel = game.Get<CurrencyPanelVisibilityState>().VisibleCurrencies();
    const auto& counter = game.Get<ItemViewModelFactory>().Create(ItemType::SoftCurrency)->Quantity;
    std::vector<int> seen;
    CancellationScope looking;
    // Notes the counter while the panel shows soft currency, and leaves out repeats, so that
    // `seen` holds the steps a player could have watched. It returns false each time, so the wait
    // never ends by its own condition and goes on looking frame after frame.
    const auto look = [&] {
        if (Includes(panel.Value(), CurrencyMask::Soft) && (seen.empty() || seen.back() != counter.Value()))
            seen.push_back(counter.Value());
        return false;
    };

    Search();
    EXPECT_TRUE(game.WaitFor<GameplayScreen>());
    // Begun once the battle is on, so that nothing shown in the menus before gets into the list.
    // Looking after the layout catches the numbers once the frame's changes have been made.
    const Task<> looks = WaitUntil(look, looking.GetToken(), Phase::AfterLayout);
    DebugPanel::Current().Run("Gameplay/DestroyAllOpponents");
    game.WaitFor<WinGameScreen>()->Claim.Execute();
    const auto promotion = game.WaitFor<PvpLeagueChangeScreen>();
    // The purse already holds everything, while the counter must still hold back what the
    // promotion is about to hand over. Say the duel paid 50 and the league 200: the purse has 350,
    // `paid` is 200, and the counter has to stand at 150 until the claim.
    const int owned = purse.GetItemData(ItemType::SoftCurrency).Quantity.Value();
    const int paid = dynamic_cast<const InventoryRewardViewModel&>(*promotion->Rewards[0]).Quantity.Value();
    EXPECT_EQ(seen.front(), 100);
    EXPECT_EQ(seen.back(), owned - paid);
    promotion->Claim.Execute();
    game.Play(3);
    EXPECT_EQ(seen.back(), owned);
    // Money may only be seen to grow. A counter that jumped to the full sum and fell back before
    // the claim would end on the right number and still fail here.
    EXPECT_TRUE(std::ranges::is_sorted(seen)) << testing::PrintToString(seen);
}

TEST_F(Duels, TellThePublisherWhichVehicleHasFought)
{
    game.Get<PlayerVehicleDataManager>().GrantOwnership("Wombat");
    game.Get<PvpService>().TrySelectVehicle("Wombat");
    Win();
    // Selecting a vehicle for duels leaves the current one of the hangar alone. The two differ on
    // purpose: a report that took its vehicle from Current() would name the Scout.
    EXPECT_EQ(game.Get<PlayerVehicleDataManager>().Current().Value().Id, "Scout");
    const auto& reports = Partners::MoravelSdk::Current().RecentReports();
    // Both parts must stand in the same report, otherwise a level completed with one vehicle and a
    // mention of another would pass together.
    EXPECT_TRUE(std::ranges::any_of(reports, [](const std::string& report) {
        return report.contains("ExtraLevelCompleted") && report.contains(R"("tank_id":"Wombat")");
    }));
}

TEST_F(Duels, LeadBackFromTheRoadThroughTheLeagues)
{
    // Two screens deep and back again: league, leagues, league, duels. Closing the leagues must
    // lead to the screen they were opened from, not straight out.
    game.Get<CommandsFactory>().Create<OpenPvpLeaderboardCommand>()->Execute();
    game.WaitFor<PvpLeagueScreen>()->OpenLeagues.Execute();
    game.WaitFor<PvpLeaguesScreen>()->Close.Execute();
    game.WaitFor<PvpLeagueScreen>()->Close.Execute();
    EXPECT_TRUE(game.WaitFor<PvpScreen>());
}

TEST_F(Duels, ForgetWhatALeagueCantHavePaid)
{
    // A reward with a type that doesn't survive loading lies beside a good one. After the restart
    // the first is dropped and the second kept, so {9: 3, Components: 4} comes back as
    // {Components: 4} and the league still counts as paid.
    game.Get<PvpDataManager>().TryMarkLeagueRewarded("Legend",
                                                     {{static_cast<ItemType>(9), 3}, {ItemType::Components, 4}});
    // Written out by hand, because the game is killed next and what it reads afterwards has to be
    // on record.
    game.Get<PersistenceManager>().Save();
    game.KillAndRestart();
    EXPECT_EQ(*game.Get<PvpDataManager>().TryGetLeagueRewards("Legend"),
              std::vector{ItemValue(ItemType::Components, 4)});
    game.Get<CommandsFactory>().Create<OpenPvpLeaguesCommand>()->Execute();
    EXPECT_TRUE(game.WaitFor<PvpLeaguesScreen>());
}

/// Who has nothing yet stands last, and a promotion leads out of the table.
TEST_F(Duels, KeepThePlayerInSight)
{
    const auto& frame = game.Get<UIFrame>();
    // The lower edge of a part of the view, on the screen. Below 0 it would hang out of the
    // picture, so the checks ask for 0 or more.
    const auto bottomOf = [](const UIView& view, const char* part) {
        return view.GetTransform().Find(part)->As<RectTransform>()->ScreenRect().Min.y;
    };
    game.Get<CommandsFactory>().Create<OpenPvpLeaderboardCommand>()->Execute();
    const auto table = game.WaitFor<PvpLeagueScreen>();
    game.Play(0.5);
    EXPECT_GE(bottomOf(*frame.Find<PvpLeagueScreen>(), "Player/Row"), 0);
    table->OpenLeagues.Execute();
    const auto road = game.WaitFor<PvpLeaguesScreen>();
    game.Play(0.5);
    EXPECT_GE(bottomOf(*frame.Find<PvpLeaguesScreen>(), "Road/Content/Pin"), 0);
    EXPECT_FALSE(road->IsPinBelow.Value());
    road->Close.Execute();
    game.WaitFor<PvpLeagueScreen>()->Close.Execute();
    game.Play(1);

    const auto promotion = game.Get<PvpService>().DebugPromoteToNextLeague();
    // The promotion is made by the debug call and handed to the command as its result, which
    // spares the test a battle.
    game.Get<CommandsFactory>().Create<ShowPvpLeagueProgressCommand>()->WithResult(promotion)->Execute();
    EXPECT_TRUE(game.WaitFor<PvpLeagueChangeScreen>());
    // `table` was obtained before the promotion, so this also relies on the league screen keeping
    // the same model and updating it.
    EXPECT_GT(table->Player.Value()->PlacesGained.Value(), 100);
}

TEST_F(Duels, LetRewardsSwingIntoViewOnTheRoad)
{
    game.Get<CommandsFactory>().Create<OpenPvpLeaguesCommand>()->Execute();
    ASSERT_TRUE(game.WaitFor<PvpLeaguesScreen>());
    SceneObject& road = game.Get<UIFrame>().Find<PvpLeaguesScreen>()->Object();
    auto& scroll = *road.GetInChildren<ScrollView>();
    // Goes to the far end first, so that the rewards near the beginning are out of sight and wait
    // in their hidden state.
    scroll.SetOffset(scroll.MaxOffset());
    game.Play(0.1);
    std::vector<AppearWhenSeen*> all;
    road.GetAllInChildren<AppearWhenSeen>(all);
    // Keeps the rewards that turn as they appear and are still folded up, with a scale of 0 in x
    // and y. The others would show nothing of the movement checked below.
    std::erase_if(all, [](AppearWhenSeen* one) {
        return !one->showRotation || one->GetTransform().LocalScale() != Vec3(0, 0, 1);
    });
    // Has to stop the test, since front() of an empty list is undefined.
    ASSERT_FALSE(all.empty()) << "rewards that lie above";

    const Transform& reward = all.front()->GetTransform();
    scroll.SetOffset({});
    game.Play(0.1);
    // After a tenth of a second the reward must be under way, neither hidden nor finished; a
    // second later it must rest at full size and unturned. Checking just the end would also pass
    // if it popped up at once.
    EXPECT_GT(reward.LocalScale().x, 0);
    EXPECT_LT(reward.LocalScale().x, 1);
    EXPECT_NE(reward.LocalRotation(), Quaternion());
    game.Play(1);
    EXPECT_EQ(reward.LocalScale(), Vec3(1));
    EXPECT_EQ(reward.LocalRotation(), Quaternion());
}

TEST_F(Duels, KeepABeatenVehicleInTheWorkshop)
{
    auto& vehicles = game.Get<PlayerVehicleDataManager>();
    vehicles.GrantOwnership("Wombat");
    // Closed and opened again, so that the catalogue is filled with the vehicle granted a moment
    // ago.
    game.application.Finish(game.Get<UIFrame>().Hide<PvpScreen>());
    game.application.Finish(game.Get<CommandsFactory>().Create<OpenPvpCommand>()->ExecuteAsync());
    const auto catalogue = game.WaitFor<PvpScreen>();
    // Asks anew at each call, because the selection changes several times during the test.
    const auto chosen = [&] { return catalogue->SelectedTank.Value(); };
    const auto& stage = game.Get<HangarSceneViewModel>();
    catalogue->NextVehicle.Execute();
    EXPECT_EQ(chosen()->VehicleId(), "Wombat");
    // Beats the Wombat, not the Scout: NextVehicle has also changed the vehicle selected for
    // duels, which Lose reads.
    Lose(game);
    EXPECT_EQ(catalogue->Tanks[0], chosen()); // who has fought last comes first
    EXPECT_TRUE(stage.IsRepairing.Value());
    EXPECT_TRUE(catalogue->SuggestTankChange.Value());
    EXPECT_EQ(chosen()->RepairTimeText.Value(), "00:10:00");
    EXPECT_EQ(chosen()->RepairPrice.Value(), 5);
    // With the vehicle under repair this must start no search, so the same screen is still there a
    // second later.
    catalogue->FindOpponent.Execute();
    game.Play(1);
    EXPECT_EQ(game.WaitFor<PvpScreen>(), catalogue);

    catalogue->OpenTankSelection.Execute(); // there he only looks at them
    // The Scout has moved to index 1, since the Wombat fought last. Choosing it here changes what
    // is shown, while the service keeps the Wombat for duels.
    std::dynamic_pointer_cast<PvpTankViewModel>(catalogue->Tanks[1])->Select.Execute();
    EXPECT_EQ(chosen()->VehicleId(), "Scout");
    EXPECT_FALSE(stage.IsRepairing.Value());
    EXPECT_EQ(game.Get<PvpService>().SelectedVehicleId(), "Wombat");
    std::dynamic_pointer_cast<PvpTankViewModel>(catalogue->Tanks[0])->Select.Execute();
    // Enough for one repair at the price checked above: 7 - 5 leaves 2.
    game.Get<InventoryStorage>().Set(ItemType::HardCurrency, 7, "test");
    chosen()->Repair.Execute();
    EXPECT_EQ(game.Get<InventoryStorage>().GetItemData(ItemType::HardCurrency).Quantity.Value(), 2);
    EXPECT_TRUE(chosen()->IsReady.Value());
    EXPECT_FALSE(catalogue->IsTankSelectionOpen.Value()); // and it is the one for duels again
}

TEST_F(Duels, DontKeepAVehicleUntilTheDateOfAWrongClock)
{
    TimeSpan& offset = game.Get<TrustedClock>().DebugOffset;
    // The duel is lost while the clock runs 1000 days ahead, so a repair kept as a plain date
    // would end 1000 days and ten minutes from now.
    offset = std::chrono::days(1000);
    Lose(game);
    auto& data = game.Get<PvpDataManager>();
    // Puts earlier notices away, so that HasUnseenRepair below tells of this repair alone.
    data.MarkRepairsSeen();
    // The clock is right again from the first step on, and the repair has to take its ten minutes
    // from there: not ready after 9, ready after 11. The step with 0 comes first, so that the game
    // can notice the clock going back before time moves on.
    for (const auto& [minutes, isReady] : {std::pair(0, false), {9, false}, {11, true}})
    {
        // Assigned, not added, so each number counts from the true time.
        offset = std::chrono::minutes(minutes);
        game.Play(1.1);
        EXPECT_EQ(data.IsReady(game.Get<PvpService>().SelectedVehicleId()), isReady) << minutes;
        EXPECT_EQ(data.HasUnseenRepair(), isReady) << minutes;
    }
}

/// While he is elsewhere, the badge tells of a repair once.
TEST_F(Duels, CallWhenAVehicleIsReady)
{
    const auto& badge = game.Get<PvpAlertsSystem>().HasAlert();
    EXPECT_TRUE(badge.Value()); // he has never fought one
    Lose(game);
    EXPECT_FALSE(badge.Value());
    game.application.Finish(game.Get<UIFrame>().Hide<PvpScreen>());
    // These minutes add up, unlike those of the test above: 5, then 11, then 611, against a repair
    // of ten. The last step shows that the light stays on until somebody looks.
    for (const auto& [minutes, isLit] : {std::pair(5, false), {6, true}, {600, true}})
    {
        game.Get<TrustedClock>().DebugOffset += std::chrono::minutes(minutes);
        game.Play(1.1);
        EXPECT_EQ(badge.Value(), isLit) << minutes;
    }
    game.application.Finish(game.Get<CommandsFactory>().Create<OpenPvpCommand>()->ExecuteAsync());
    EXPECT_FALSE(badge.Value());
    // That the repair has been seen must outlast the game, or the badge would light up again at
    // the next start.
    game.KillAndRestart();
    EXPECT_FALSE(game.Get<PvpAlertsSystem>().HasAlert().Value());
}

TEST_F(Duels, BringThePlayerBackWhenTheirPlaceCantBeLoaded)
{
    const auto nowhere = std::make_shared<LevelConfig>();
    // Replaces the whole list, so that whichever map is chosen has a level that can't be loaded.
    game.Get<PvpConfig>().Maps = {{.Level = nowhere}};
    Search();
    game.WaitFor<PlayerLevelUpScreen>()->ClaimReward.Execute();
    EXPECT_TRUE(game.WaitFor<PvpScreen>());
    EXPECT_TRUE(game.log.Contains("pvp_load_failed"));
    // A match left open would outlive the battle that never began.
    EXPECT_FALSE(game.Get<PvpDataManager>().Data().ActiveMatch);
}

/// A window that goes before its story is told keeps nobody waiting.
TEST_F(Duels, BeginAlsoWhenTheOpponentIsntSeen)
{
    const auto search = Search();
    // Ends when an opponent is found and has no limit of its own.
    while (!search->IsOpponentFound.Value())
        game.Play(0.1);
    search->Cancel.Execute(); // too late
    // Takes the window away while the opponent is being presented. The battle must begin all the
    // same, without waiting for the window to finish.
    search->Disable();
    EXPECT_TRUE(game.WaitFor<GameplayScreen>());
}

/// Two games on one server, which is gone later on.
TEST(DuelsOnOneServer, BringPlayersTogether)
{
    const TemporaryFolder data;
    // Lives outside the loop, so the second player meets what the first has left there.
    Partners::GameServer server(data.Path() / "GameServer.json", {});
    std::string first;
    for (const bool isFirst : {true, false})
    {
        // Created within the loop, so the first game is gone, also by way of `continue`, before
        // the second begins.
        PlayedGame game({{"game-server", "https://players.test"}});
        // Answers requests to this host from the server object in the same process. It is set up
        // before the game loads, so that requests made during loading are answered too.
        Subscription serving = HttpClient::Current().Serve(
            "players.test", [&](const HttpRequest& request) { return server.Answer(request); });
        game.BeginAndLoad();
        game.Get<PlayerProgressionDataManager>().SetLevel(3);
        const auto find = [&] {
            return game.application.Finish(game.Get<PvpMatchmaker>().FindMatchAsync("Scout", {}))->Opponent;
        };
        EXPECT_EQ(find()->Source, PvpOpponent::Generated); // the server doesn't know him yet
        Lose(game);
        game.Play(3);
        // Lose has made the player known to the server, and a few seconds later nothing may be
        // left to send. Otherwise the second player could not find the first.
        EXPECT_FALSE(game.Get<PvpDataManager>().Data().SnapshotPending);
        if (isFirst)
        {
            first = game.Get<PlayerProfileDataManager>().PublicName();
            continue;
        }
        EXPECT_EQ(find()->Name, first);
        // From here on the host isn't served any more. Even after a restart an opponent must turn
        // up, now from the league.
        serving.Reset();
        game.KillAndRestart();
        EXPECT_EQ(find()->Source, PvpOpponent::League);
    }
}

} // namespace
