#pragma once

#include "game/pvp/PvpResultReceipt.h"
#include "game/rehearsal/Thumb.h"

#include <functional>

namespace KV
{

/// The way through the menus, as a thumb goes it from the start window and back: whatever can be looked at, opened,
/// bought and improved there.
class MenuWalk : public Living
{
public:
    /// Hears what the screen shows: "hangar", "hangar-list".
    using Listener = std::function<void(std::string_view stage)>;

    MenuWalk(Token token, Listener listener) : token(token), thumb(token), listener(std::move(listener)) {}

    Task<> WalkAsync();

private:
    Task<> WalkThroughAmmoAsync();
    Task<> WalkThroughHangarAsync();
    Task<> BuyVehiclesAsync();
    Task<> WalkThroughProfileAsync();
    Task<> GainLevelsAsync();
    Task<> WalkThroughDuelsAsync();
    Task<> ChangeLeagueAsync(std::shared_ptr<const PvpResultReceipt> change, std::string stage, std::string button);
    Task<> WalkThroughShopAsync();

    /// Taps a button of the window in charge and lets everything come to rest. Without a stage nobody hears of it.
    Task<> TapAsync(std::string button, std::string stage = {});
    Task<> TapAsync(UIView& window, std::string button, std::string stage);
    Task<> OpenTabAsync(std::string tab, std::string stage);

    Token token;
    Thumb thumb;
    Listener listener;
};

} // namespace KV
