#pragma once

#include "game/pvp/PvpService.h"

namespace KV
{

/// Lights the badge of the duels: for whoever has never fought one, and when a vehicle is back from repair.
class PvpAlertsSystem : public Living, public IGameEntryPointLoadable
{
public:
    PvpAlertsSystem(const PvpService& duels, PvpDataManager& data, PersistenceManager& persistence)
        : duels(duels), data(data), persistence(persistence)
    {}

    const ReadOnly<bool>& HasAlert() const { return hasAlert; }

    /// The player looks at his vehicles.
    void MarkRepairsSeen();

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    int Priority() const override { return 200; } // the player's level, which unlocks duels, is right by now

    Task<> OnEntryPointLoading() override;

private:
    void Refresh();

    const PvpService& duels;
    PvpDataManager& data;
    PersistenceManager& persistence;
    Observable<bool> hasAlert{false};
    Subscription changes, seconds;
};

} // namespace KV
