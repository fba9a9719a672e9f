/*
 * Taps through the menus in a fixed order, ammo, hangar, profile, level-up, duels and shop, and
 * tells the listener the name of a stage when there is something to see. Most steps go through
 * TapAsync, which taps, rests, reports and then gives one frame. Where something is set off by
 * code, or has to be seen in motion, a step calls Delay and the listener itself. Level and
 * currencies are overwritten on the way and not put back, so one section starts with what the last
 * one left. Each wait takes the same token.
 */
#include "game/rehearsal/MenuWalk.h"

#include "engine/async/Waits.h"
#include "engine/ui/UIFrame.h"
#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/WireboxProvider.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/meta/profile/PlayerInfoPanel.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/pvp/PvpService.h"
#include "game/pvp/leagues/PvpLeagueCommands.h"
#include "game/shop/offers/NoAdsOfferCommands.h"
#include "partners/MoravelSdk.h"
#include "partners/StoreService.h"

namespace KV
{

namespace
{

constexpr double Rest = 0.8; // seconds until all motions are over

} // namespace

Task<> MenuWalk::WalkAsync()
{
    auto& popups = *WireboxProvider::Resolve<LevelStartCommandQueue>();
    // Nothing is tapped or reported before the queue is ready.
    co_await WaitUntil([&] { return popups.IsReady(); }, token);
    listener("start");
    co_await WalkThroughAmmoAsync();
    co_await WalkThroughHangarAsync();
    co_await WalkThroughProfileAsync();
    co_await GainLevelsAsync();
    co_await WalkThroughDuelsAsync();
    co_await WalkThroughShopAsync();
}

Task<> MenuWalk::WalkThroughAmmoAsync()
{
    co_await OpenTabAsync("Ammo", "ammo");
    co_await TapAsync("Body/Catalog/Tabs/Unlocked", "ammo-mine");
    co_await TapAsync("Body/Catalog/Tabs/Upgradable", "ammo-upgrades");
    co_await TapAsync("Body/Catalog/Tabs/All");
    co_await TapAsync("Body/Catalog/Cards/Content/Card", "ammo-popup");
    co_await TapAsync("Body/Actions/UpgradeSoft", "ammo-improved");
    co_await TapAsync("Close");
    co_await TapAsync("Close");
}

Task<> MenuWalk::WalkThroughHangarAsync()
{
    // Set before the UpgradeSoft taps and the BuySoft further down; the ammo section went with
    // what was there.
    WireboxProvider::Resolve<InventoryStorage>()->Set(ItemType::SoftCurrency, 20000, "walk");
    co_await OpenTabAsync("Hangar", "hangar");
    co_await TapAsync("Panel/Body/Slots/EquippedSlot", "hangar-selection");
    co_await TapAsync("EquipWidget/Buttons/Details", "hangar-details");
    co_await TapAsync("Close");
    co_await TapAsync("EquipWidget/Buttons/SelectionClose");
    co_await TapAsync("Tanks", "hangar-list");
    co_await TapAsync("TankSelection/Buttons/SelectionClose");
    for (int i = 0; i < 2; i++)
        co_await TapAsync("Panel/Body/Actions/UpgradeSoft", "hangar-improved");
    // The third upgrade goes straight to the thumb, because TapAsync would first rest for 0.8
    // seconds. The listener hears the same stage ten times instead, 0.12 seconds apart, and so
    // gets about 1.2 seconds of the motion.
    co_await thumb.TapAsync(*WireboxProvider::Resolve<UIFrame>()->Current(), "Panel/Body/Actions/UpgradeSoft");
    for (int i = 0; i < 10; i++)
    {
        listener("hangar-star");
        co_await Delay(0.12, token, Time::Unscaled);
    }
    co_await BuyVehiclesAsync();
    co_await TapAsync("Back");
}

/// Each has another way to the player: coins, a level and an advert, a level, money, diamonds.
Task<> MenuWalk::BuyVehiclesAsync()
{
    co_await TapAsync("Next", "hangar-buy");
    co_await TapAsync("Panel/Body/Actions/Offers/BuySoft", "hangar-bought");
    co_await TapAsync("Next", "hangar-level");
    // The level changes under the open window without a tap, so the rest and the report that
    // TapAsync would give have to follow by hand.
    WireboxProvider::Resolve<PlayerProgressionDataManager>()->SetLevel(20);
    co_await Delay(Rest, token, Time::Unscaled);
    listener("hangar-advert");
    for (int i = 0; i < 3; i++)
        co_await TapAsync("Next", "hangar-next");
}

/// Takes the gifts of the day, buys diamonds now, later and not at all, changes some, and looks at what ends adverts.
Task<> MenuWalk::WalkThroughShopAsync()
{
    auto& store = Partners::StoreService::Current().Behaviour;
    Partners::MoravelSdk::Current().Behaviour.Adverts = Partners::AdvertAnswer::Watch;
    const std::string diamonds = "Body/Shelves/Content/Diamonds/", pay = diamonds + "Shelf/Tiles/MoneyTile/Pay";
    co_await OpenTabAsync("Shop", "shop");
    co_await TapAsync(diamonds + "Gift/Take", "shop-gift");
    co_await TapAsync(diamonds + "Gift/Advert/Watch", "shop-advert");
    for (const auto answer :
         {Partners::StoreAnswer::Pay, Partners::StoreAnswer::Cancel, Partners::StoreAnswer::PayLater})
    {
        // The answer has to be in place before the tap that asks the store for it. Each round taps
        // the same tile, and only the answer, and with it the name of the stage, differs.
        store.Purchases = answer;
        co_await TapAsync(pay, "shop-" + EnumName(answer));
    }
    co_await TapAsync("Body/Shelves/Content/Shelf/Tiles/ExchangeTile/Pay", "shop-exchange");
    // The loop leaves PayLater behind; without this the pass would get that answer as well.
    store.Purchases = Partners::StoreAnswer::Pay;
    co_await TapAsync("Body/Tabs/Offers", "shop-offers");
    co_await TapAsync("Body/Shelves/Content/Offers/PassOffer/Pay", "shop-pass");
    co_await TapAsync("Close");
    // Held, not awaited: the tap on Decline, further down, has to come while the command is still
    // running. It's awaited after that, so the walk doesn't end before the command does.
    const auto offer =
        WireboxProvider::Resolve<CommandsFactory>()->Create<ShowNoAdsOffersWindowCommand>()->ExecuteAsync();
    co_await Delay(Rest, token, Time::Unscaled);
    listener("no-ads-offer");
    co_await TapAsync("Body/Decline");
    co_await offer;
}

Task<> MenuWalk::WalkThroughProfileAsync()
{
    // The panel is looked up by its type, since it need not be the window in charge. The taps
    // after this one go to whatever Open has brought up.
    co_await TapAsync(*WireboxProvider::Resolve<UIFrame>()->Find<PlayerInfoPanel>(), "Open", "profile");
    co_await TapAsync("Body/Who/EditName", "profile-name");
    co_await TapAsync("Close");
    co_await TapAsync("Body/Who/EditAvatar", "profile-avatar");
    co_await TapAsync("Close");
    co_await TapAsync("Close");
}

Task<> MenuWalk::GainLevelsAsync()
{
    auto& progression = *WireboxProvider::Resolve<PlayerProgressionDataManager>();
    // The hangar section left the level at 20. From 1, the experience added next has levels to
    // gain.
    progression.SetLevel(1);
    progression.AddExperience(250);
    // Runs while the walk goes on to tap Claim; awaiting it here would keep that tap from ever
    // being reached.
    const Task<> shown =
        WireboxProvider::Resolve<CommandsFactory>()->Create<ShowPlayerLevelUpCommand>()->ExecuteAsync();
    co_await Delay(Rest, token, Time::Unscaled);
    listener("level-up");
    co_await TapAsync("Claim", "level-up-claimed");
    co_await shown;
}

/// A beginner is refused. Later on a duel is lost, its tank repaired, and the player goes up a league and down again.
Task<> MenuWalk::WalkThroughDuelsAsync()
{
    auto& duels = *WireboxProvider::Resolve<PvpService>();
    auto& progression = *WireboxProvider::Resolve<PlayerProgressionDataManager>();
    // Back to the beginning once more, because the section before has just raised the level and
    // the tab has to be refused first.
    progression.SetLevel(1);
    co_await OpenTabAsync("Duels", "duels-locked");
    // Leaves the refusal 2.5 seconds on top of the rest in TapAsync before the level is raised and
    // the same tab opened again.
    co_await Delay(2.5, token, Time::Unscaled);
    progression.SetLevel(duels.GetUnlockLevel());
    co_await OpenTabAsync("Duels", "duels");

    // The player's own build serves both sides, so the match needs no opponent from elsewhere.
    // It's begun and completed by code, with no battle between, and both calls must name the same
    // match, "walk".
    const auto build = WireboxProvider::Resolve<PlayerVehicleDataManager>()->GetBuild(duels.SelectedVehicleId());
    duels.TryBeginMatch(
        {.Id = "walk", .Player = build, .Opponent = std::make_shared<PvpOpponent>(PvpOpponent{.Build = build})});
    duels.CompleteMatch("walk", false);
    co_await Delay(Rest, token, Time::Unscaled);
    listener("duels-repair");
    co_await TapAsync("Tanks", "duels-list");
    co_await TapAsync("TankSelection/Buttons/SelectionClose");
    // Makes sure of the diamonds for the repair, right before the tap on Pay.
    WireboxProvider::Resolve<InventoryStorage>()->Set(ItemType::HardCurrency, 50, "walk");
    co_await TapAsync("Repair/Pending/Pay", "duels-repaired");
    co_await TapAsync("League", "league");
    co_await TapAsync("Emblem", "league-road");
    co_await TapAsync("Close");
    co_await TapAsync("Back");
    // The promotion happens while the arguments are made, before its window is asked for. The
    // demotion waits until the first ChangeLeagueAsync is over, so the two never overlap.
    co_await ChangeLeagueAsync(duels.DebugPromoteToNextLeague(), "league-up", "Answers/Claim");
    co_await ChangeLeagueAsync(duels.DebugDemoteToPreviousLeague(), "league-down", "Continue");
    co_await TapAsync("Back");
}

// Shows one change of league and closes it with the given button. The arguments are taken by
// value, so they live in the coroutine for as long as it runs, whatever becomes of the caller's.
Task<> MenuWalk::ChangeLeagueAsync(std::shared_ptr<const PvpResultReceipt> change, std::string stage,
                                   std::string button)
{
    const Task<> shown = WireboxProvider::Resolve<CommandsFactory>()
                             ->Create<ShowPvpLeagueProgressCommand>()
                             ->WithResult(std::move(change))
                             ->ThenGoBack()
                             ->ExecuteAsync();
    // Reports the same stage 16 times, 0.3 seconds apart: 4.8 seconds of the progress as it moves,
    // rather than one look at its end. Only then is the button tapped.
    for (int i = 0; i < 16; i++)
    {
        co_await Delay(0.3, token, Time::Unscaled);
        listener(stage);
    }
    co_await TapAsync(button);
    co_await shown;
}

Task<> MenuWalk::TapAsync(std::string button, std::string stage)
{
    // The window in charge is looked up at the moment of the call, so each tap goes to what the
    // one before has opened or uncovered. This is no coroutine itself and just hands on the task
    // of the other overload.
    return TapAsync(*WireboxProvider::Resolve<UIFrame>()->Current(), std::move(button), std::move(stage));
}

Task<> MenuWalk::OpenTabAsync(std::string tab, std::string stage)
{
    return TapAsync(*WireboxProvider::Resolve<UIFrame>()->Find<BottomMenu>(), "Bar/Tabs/" + tab, std::move(stage));
}

// The one place where tap, rest and report come together. The window isn't touched again after the
// tap, which may well have closed it.
Task<> MenuWalk::TapAsync(UIView& window, std::string button, std::string stage)
{
    co_await thumb.TapAsync(window, std::move(button));
    co_await Delay(Rest, token, Time::Unscaled);
    // Without a stage the extra frame is left out too, as nobody has anything to look at.
    if (stage.empty()) co_return;
    listener(stage);
    co_await NextFrame(token); // who listens sees the stage before anything else happens to it
}

} // namespace KV
