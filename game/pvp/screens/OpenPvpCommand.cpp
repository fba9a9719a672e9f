/*
 * Leads to PvpScreen unless duels are locked or it is on top already. If it lies further down the
 * frame's path, the windows above it are closed; otherwise it is shown, and tracked as usage.
 */
#include "game/pvp/screens/OpenPvpCommand.h"

#include "game/pvp/screens/PvpScreen.h"

namespace KV
{

Task<> OpenPvpCommand::ExecuteAsync()
{
    const auto isCatalogue = [](const UIFrame::Entry& entry) { return dynamic_cast<PvpScreen*>(entry.View.Get()); };
    if (uiFrame.Lifetime().IsCancelled() || !duels.IsUnlocked() || dynamic_cast<PvpScreen*>(uiFrame.Current()))
        co_return;
    league.RefreshIfStale();
    if (std::ranges::any_of(uiFrame.Path(), isCatalogue))
    {
        co_await UnlessCancelled(uiFrame.Close(TypeOf<PvpScreen>()));
        co_return;
    }
    analytics.TrackFeatureUsage("pvp_open");
    co_await UnlessCancelled(uiFrame.Show<PvpScreen>(catalogue));
}

} // namespace KV
