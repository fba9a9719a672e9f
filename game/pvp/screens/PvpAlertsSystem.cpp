/*
 * Keeps the badge's flag in step with the save data, recomputing it on each change and every
 * second.
 */
#include "game/pvp/screens/PvpAlertsSystem.h"

#include "engine/async/EverySecond.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

Task<> PvpAlertsSystem::OnEntryPointLoading()
{
    changes = data.Changed.Subscribe([this] { Refresh(); });
    seconds = EverySecond([this] { Refresh(); }); // repairs end without telling
    Refresh();
    return {};
}

void PvpAlertsSystem::Refresh()
{
    // A first match still under way counts as fought, so the badge goes out before its result is
    // in.
    const bool isNewcomer = data.Data().Matches == 0 && !data.Data().ActiveMatch;
    hasAlert.Set(duels.IsUnlocked() && (isNewcomer || data.HasUnseenRepair()));
}

void PvpAlertsSystem::MarkRepairsSeen()
{
    if (!data.HasUnseenRepair()) return;
    data.MarkRepairsSeen();
    persistence.Save();
    Refresh();
}

} // namespace KV
