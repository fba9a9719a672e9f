#include "game/rehearsal/MenuWalk.h"

#include "engine/async/Waits.h"
#include "engine/ui/UIFrame.h"
#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/WireboxProvider.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr double Rest = 0.8; // seconds until all motions are over

} // namespace

Task<> MenuWalk::WalkAsync()
{
    auto& popups = *WireboxProvider::Resolve<LevelStartCommandQueue>();
    co_await WaitUntil([&] { return popups.IsReady(); }, token);
    listener("start");
    co_await WalkThroughAmmoAsync();
    co_await WalkThroughHangarAsync();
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
    WireboxProvider::Resolve<InventoryStorage>()->Set(ItemType::SoftCurrency, 20000, "walk");
    co_await OpenTabAsync("Hangar", "hangar");
    co_await TapAsync("Panel/Body/Slots/EmptySlot", "hangar-selection");
    co_await TapAsync("EquipWidget/Buttons/Details", "hangar-details");
    co_await TapAsync("Close");
    co_await TapAsync("EquipWidget/Buttons/SelectionClose");
    co_await TapAsync("Tanks", "hangar-list");
    co_await TapAsync("TankSelection/Buttons/SelectionClose");
    for (int i = 0; i < 2; i++)
        co_await TapAsync("Panel/Body/Actions/UpgradeSoft", "hangar-improved");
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
    WireboxProvider::Resolve<PlayerProgressionDataManager>()->SetLevel(20);
    co_await Delay(Rest, token, Time::Unscaled);
    listener("hangar-advert");
    for (int i = 0; i < 3; i++)
        co_await TapAsync("Next", "hangar-next");
}

Task<> MenuWalk::TapAsync(std::string button, std::string stage)
{
    co_await thumb.TapAsync(*WireboxProvider::Resolve<UIFrame>()->Current(), std::move(button));
    co_await Delay(Rest, token, Time::Unscaled);
    if (!stage.empty()) listener(stage);
}

Task<> MenuWalk::OpenTabAsync(std::string tab, std::string stage)
{
    co_await thumb.TapAsync(*WireboxProvider::Resolve<UIFrame>()->Find<BottomMenu>(), "Bar/Tabs/" + tab);
    co_await Delay(Rest, token, Time::Unscaled);
    listener(stage);
}

} // namespace KV
