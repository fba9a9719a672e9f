/*
 * Taps fixed places of the screen at various speeds, while windows and buttons change under the
 * finger, and checks that nothing is bought or touched by accident. One test compares what was
 * spent and which window is open at the end, for a hasty thumb and for one that leaves time to
 * look. The others close windows with a double click and order a pack of diamonds over and over.
 * The fixture doesn't load the game itself: each test begins it, after which the helpers can open
 * screens.
 */
#include "engine/debug/DebugPanel.h"
#include "engine/debug/SystemDialogs.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/screens/FindPvpMatchCommand.h"
#include "game/pvp/screens/OpenPvpCommand.h"
#include "game/rehearsal/CampaignWay.h"
#include "game/rehearsal/Stroke.h"
#include "game/shop/screen/OpenShopCommand.h"
#include "tests/game/app/PlayedGame.h"

#include <gtest/gtest.h>
#include <map>

using namespace KV;

namespace
{

/// Taps one place of the screen, again and again, and doesn't look at what comes there.
class ImpatientThumb : public testing::Test
{
protected:
    template <class Command>
    void Open()
    {
        game.application.Finish(game.Get<CommandsFactory>().Create<Command>()->ExecuteAsync());
    }

    void OpenHangar(const char* vehicle)
    {
        game.application.Finish(
            game.Get<CommandsFactory>().Create<OpenHangarCommand>()->WithVehicle(vehicle).ExecuteAsync());
        game.Play(1); // the first tap is meant
    }

    /// A new level lies over the tank, which has to be repaired after a defeat.
    void EndDuel(bool isWon)
    {
        // The duel is won or lost directly through the service, without being played; both sides
        // use the same build.
        auto& duels = game.Get<PvpService>();
        auto& progression = game.Get<PlayerProgressionDataManager>();
        progression.SetLevel(duels.GetUnlockLevel());
        Open<OpenPvpCommand>();
        const VehicleBuildPointer build = game.Get<PlayerVehicleDataManager>().GetBuild(duels.SelectedVehicleId());
        const auto opponent = std::make_shared<PvpOpponent>(PvpOpponent{.Build = build});
        ASSERT_TRUE(duels.TryBeginMatch({.Id = "duel", .Player = build, .Opponent = opponent}));
        duels.CompleteMatch("duel", isWon);
        progression.AddExperience(1000);
        // Not waited for, because the level-up window has to stay open for the taps.
        game.Get<CommandsFactory>().Create<ShowPlayerLevelUpCommand>()->Execute();
    }

    void StartBattle()
    {
        game.StartBattle();
        // Takes just over half of each opponent's health, 51 of 100, before the taps begin.
        for (const auto& opponent : CampaignWay::Roster().Opponents()) // the strong need not fear a second life
            opponent->Resolve<EntityDamageSystem>().ApplyDamage(
                opponent->Resolve<EntityHealth>().CurrentHealth().Value() / 2 + 1, {});
    }

    void Tap(Vec2 place, double pause, double seconds)
    {
        // With `seconds` at twice the pause this makes exactly two taps, a double click.
        for (double time = 0; time < seconds; time += pause)
        {
            // The finger lifts after 0.05 s, and the task is held until the pause is over; a pause
            // must therefore be longer than that.
            const Task<> tap = DrawAsync({.From = place, .To = place, .Lift = 0.05f}, game.application.ExitToken());
            game.Play(pause);
        }
    }

    PlayedGame game;
};

TEST_F(ImpatientThumb, PaysOnlyForWhatItMeans)
{
    // Places are fractions of the screen's width and height, not pixels.
    constexpr Vec2 inPanel{0.4f, 0.055f}, besideUpgrade{0.8f, 0.055f}, inMenu{0.7f, 0.05f}, onWide{0.7f, 0.145f},
        onRevive{0.5f, 0.115f}, onCoins{0.185f, 0.23f};

    const struct
    {
        // Begin runs later, on a game that has been built anew, so the lambdas look up what they
        // need when they are called and keep no references to services.
        const char* Tapped;
        std::function<void()> Begin;
        Vec2 Place;
        double Seconds;
        int Coins, Diamonds; // that it costs
        const char* Window;  // in which it ends
        bool LeadsOn = true; // whoever looks gets what has come there, though some touches fall on what comes and goes
    } cases[] = {
        {"Upgrade, up to the step that costs diamonds", [&] { OpenHangar("Scout"); }, inPanel, 12, 2129, 0,
         "HangarScreen", false},
        {"Take, over Repair", [&] { EndDuel(false); }, onWide, 6, 0, 0, "PvpScreen", false},
        {"Take, over Find opponent", [&] { EndDuel(true); }, onWide, 6, 0, 0, "PvpScreen"},
        {"Hangar, over Upgrade", [] {}, inMenu, 3, 0, 0, "HangarScreen"},
        {"Use, over Upgrade",
         [&] {
             game.Get<PlayerVehicleDataManager>().GrantOwnership("Wombat");
             OpenHangar("Wombat");
             game.Get<HangarScreenViewModel>().OpenTankSelection.Execute();
             game.Play(1);
         },
         inPanel, 3, 0, 0, "HangarScreen"},
        {"Use, beside Upgrade, which takes its place",
         [&] {
             game.Get<PlayerVehicleDataManager>().GrantOwnership("Wombat");
             OpenHangar("Wombat");
         },
         besideUpgrade, 3, 0, 0, "HangarScreen"},
        {"Buy, over Upgrade", [&] { OpenHangar("Wombat"); }, inPanel, 3, 1500, 0, "HangarScreen"},
        {"a pack of coins, again and again",
         [&] {
             // The cost of 10 diamonds means one pack, however often the place is tapped in these
             // six seconds.
             Open<OpenShopCommand>();
             game.Play(1);
         },
         onCoins, 6, 0, 10, "ShopScreen"},
        {"anything, while the tank burns",
         [&] {
             StartBattle();
             DebugPanel::Current().Run("Gameplay/DestroyPlayer");
         },
         onRevive, 6, 0, 0, "ReviveScreen", false},
        {"Continue, over Battle",
         [&] {
             StartBattle();
             DebugPanel::Current().Run("Gameplay/DestroyAllOpponents");
         },
         onWide, 30, 0, 0, "GameplayScreen", false},
    };

    for (const auto& test : cases)
    {
        for (const double pause : {0.2, 0.45, 0.6, 0.7, 1.3})
        {
            // Above 0.65 s between taps the thumb counts as one that looks, and what it hits is
            // meant.
            const bool looks = pause > 0.65;
            // Cases that don't lead on would end the same for a patient thumb, so there is nothing
            // to tell apart.
            if (looks && !test.LeadsOn) continue;
            SCOPED_TRACE(testing::Message() << test.Tapped << " every " << pause << " s");
            // Each pause gets a fresh game at the same address, so `this` in the lambdas stays
            // valid. What refers to the old game, such as `spending`, is local to the loop body
            // and already gone.
            std::destroy_at(&game);
            std::construct_at(&game);
            game.BeginAndLoad();
            game.WaitFor<StartGameplayScreen>();
            test.Begin();
            auto& purse = game.Get<InventoryStorage>();
            // Set after Begin, so that whatever the preparation paid or earned doesn't count, and
            // before the subscription, so that this change doesn't either.
            purse.Set(ItemType::SoftCurrency, 5000, "test");
            purse.Set(ItemType::HardCurrency, 100, "test");
            std::map<ItemType, int> spent;
            // Adds up losses alone: a change of -200 counts 200, one of +200 counts 0, so income
            // can't hide a purchase.
            const Subscription spending = purse.ItemQuantityChanged.Subscribe(
                [&](const ItemQuantityChange& change) { spent[change.Type] += std::max(0, -change.Delta); });
            // A thumb that looks gets about five taps, enough to go past what the hasty one is
            // stopped at.
            Tap(test.Place, pause, looks ? 5 * pause : test.Seconds);
            // A currency that was never spent is created here as 0 by the map.
            const std::tuple end(spent[ItemType::SoftCurrency], spent[ItemType::HardCurrency],
                                 game.Get<UIFrame>().Current()->Name());
            const std::tuple refused(test.Coins, test.Diamonds, std::string(test.Window));
            // Slow taps must get further, by spending something else or ending in another window;
            // otherwise the protection would block honest taps too.
            if (looks)
                EXPECT_NE(end, refused);
            else
                EXPECT_EQ(end, refused);
        }
    }
}

/// Something of the window below lies under each of them.
TEST_F(ImpatientThumb, ClosesThingsWithADoubleClickAndTouchesNothingBelow)
{
    game.BeginAndLoad();
    game.WaitFor<StartGameplayScreen>();
    auto& windows = game.Get<UIFrame>();
    auto& vehicles = game.Get<PlayerVehicleDataManager>();
    vehicles.GrantOwnership("Wombat");
    game.Get<PlayerProgressionDataManager>().SetLevel(game.Get<PvpService>().GetUnlockLevel());

    const struct
    {
        std::function<void()> Open;
        const char *Window, *Button, *Below;
    } cases[] = {
        {[&] {
             DebugPanel::Current().Run("Screens/AmmoScreen");
             game.WaitFor<AmmoScreen>();
             const auto card = game.Get<AmmoScreenViewModel>().Catalog.Value()->Cards[0];
             // The popup lies over the card list, which a stray second tap could reach.
             dynamic_cast<ProjectileCardViewModel&>(*card).OpenDetails.Execute();
         },
         "AmmoPopup", "Close", "AmmoScreen"},
        {[&] {
             OpenHangar("Wombat");
             // The selection is part of HangarScreen, so the window's name is the same before and
             // after; here the check of the used vehicle is the one that tells.
             game.Get<HangarScreenViewModel>().OpenTankSelection.Execute();
         },
         "HangarScreen", "TankSelection/Buttons/SelectionClose", "HangarScreen"},
        {[&] {
             Open<OpenPvpCommand>();
             // Not waited for, so that the search is still running when its Cancel is tapped.
             game.Get<CommandsFactory>().Create<FindPvpMatchCommand>()->Execute();
         },
         "PvpSearchScreen", "Cancel", "PvpScreen"},
    };

    const std::string used = vehicles.Current().Value().Id;
    for (const auto& test : cases)
        for (const double pause : {0.12, 0.18, 0.24, 0.3})
        {
            SCOPED_TRACE(testing::Message() << test.Window << ", " << pause);
            test.Open();
            game.Play(1);
            ASSERT_EQ(windows.Current()->Name(), test.Window);
            const Vec2 cross =
                windows.Current()->GetTransform().Find(test.Button)->Get<RectTransform>()->ScreenRect().Center();
            const Display& display = game.application.Display();
            // Tap wants fractions, so the button's centre in pixels is divided by the size of the
            // display.
            Tap(cross / Vec2(display.Width(), display.Height()), pause, 2 * pause);
            game.Play(1);
            EXPECT_EQ(windows.Current()->Name(), test.Below);
            EXPECT_EQ(vehicles.Current().Value().Id, used);
        }
}

TEST_F(ImpatientThumb, BuysOnePackOfDiamonds)
{
    game.BeginAndLoad();
    game.WaitFor<StartGameplayScreen>();
    Open<OpenShopCommand>();
    game.Play(1);
    const auto& diamonds = game.Get<InventoryStorage>().GetItemData(ItemType::HardCurrency).Quantity;
    const int before = diamonds.Value();
    constexpr Vec2 onPack{0.185f, 0.5f};
    // Several taps land before the payment is confirmed, and they must not order more packs.
    Tap(onPack, 0.3, 2);
    EXPECT_TRUE(SystemDialogs::Current().Press("Pay"));
    game.Play(0.1);
    // The thumb goes on after paying. A gain of exactly 80 and no dialog left show that one order
    // came of it all.
    Tap(onPack, 0.3, 6);
    EXPECT_EQ(diamonds.Value(), before + 80);
    EXPECT_FALSE(SystemDialogs::Current().Shown());
}

} // namespace
