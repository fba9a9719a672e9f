#include "game/pvp/screens/PvpAlertsSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

Task<> PvpAlertsSystem::OnEntryPointLoading()
{
    changes = data.Changed.Subscribe([this] { Refresh(); });
    Refresh();
    Forget(KeepFresh(lifetime.GetToken()), this);
    return {};
}

/// Repairs end without telling.
Task<> PvpAlertsSystem::KeepFresh(Token token)
{
    while (true)
    {
        co_await Delay(1, token, Time::Unscaled);
        Refresh();
    }
}

void PvpAlertsSystem::Refresh()
{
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
