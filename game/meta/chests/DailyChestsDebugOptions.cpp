/*
 * Fills a debug page with one line of state and with actions that earn, show and reset daily
 * chests. Actions go through the service or a command, while the data manager is only read, for
 * the figures the service doesn't give.
 */
#include "game/meta/chests/DailyChestsDebugOptions.h"

#include "engine/debug/DebugPanel.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/meta/chests/DailyChestCommands.h"

#include <fmt/format.h>

namespace KV
{

void DailyChestsDebugOptions::AddOptions(DebugPage& page)
{
    page.Value("Daily chests", "DailyChestsState", [this] { return Describe(); });
    page.Action("Daily chests", "EarnNextChest", [this] { chests.DebugEarn(); });
    page.Action("Daily chests", "ShowPending", [this] {
        // The panel is hidden before the command runs, so it doesn't cover what that shows.
        DebugPanel::Current().Hide();
        commands.Create<TryShowDailyChestCommand>()->Execute();
    });
    page.Action("Daily chests", "StartNewDay", [this] { chests.DebugStartNewDay(); });
    page.Action("Daily chests", "ResetAdRounds", [this] { chests.DebugResetAdRounds(); });
    page.Action("Daily chests", "LockChests", [this] { chests.DebugLockChests(); });
    page.Action("Daily chests", "UnmuteAdPopup", [this] { chests.SetAdOfferMuted(false); });
}

std::string DailyChestsDebugOptions::Describe() const
{
    const auto yes = [](bool value) { return value ? "True" : "False"; };
    const UtcTime end = data.NextReset();
    // Both 0, for unknown, and 1, set by StartNewDay, print as "none".
    const bool isEndKnown = end > UtcTime(TimeSpan(1)); // which stands for long ago
    // "opened" counts the chests earned, "shown" leaves out those not yet ticked off: with 2
    // earned of 3 and one of them unchecked, it reads "opened 2/3" and "shown 1".
    std::string state =
        fmt::format("enabled {}, available {}, clock {}, opened {}/{}, shown {}, pending {}, ad rounds {}/{}, "
                    "muted {}, next {}, room:",
                    yes(chests.IsEnabled()), yes(chests.IsAvailable()), EnumName(clock.Source()), data.OpenedToday(),
                    chests.Chests().size(), chests.OpenedCount(), data.Pending().size(), data.AdRoundsToday(),
                    chests.AdRoundsPerDay(), yes(data.IsAdOfferMuted()),
                    isEndKnown ? FormatTime("yyyy-MM-dd HH:mm", ToLocal(end)) : "none");
    for (const auto& projectile : projectiles.Data())
        if (projectile->IsOwned().Value())
            state += fmt::format(" {} {}", projectile->Id(), cards.GetLineState(*projectile).Room);
    return state;
}

} // namespace KV
