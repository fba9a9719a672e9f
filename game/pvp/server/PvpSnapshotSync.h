#pragma once

#include "game/core/adverts/AdsDataManager.h"
#include "game/core/save/PersistenceManager.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"
#include "game/pvp/server/PvpLeagueCache.h"
#include "game/shop/purchases/PurchaseJournal.h"

namespace KV
{

/// Uploads what others meet: the vehicle with which the player fought last, his name, and his trophies. That it is owed
/// is saved, and it always goes out as it is by then. So whatever gets lost on the way, the server ends up with the
/// truth.
class PvpSnapshotSync : public Living, public IGameEntryPointLoadable, public IDisposable
{
public:
    PvpSnapshotSync(PvpServerClient& server, PvpLeagueCache& table, PvpDataManager& duels,
                    const PvpLeaguesConfig& leagues, const PvpConfig& config, const PlayerVehicleDataManager& vehicles,
                    const PlayerProfileDataManager& profile, const PlayerProgressionDataManager& progression,
                    const PurchaseJournal& purchases, const AdsDataManager& adverts, PersistenceManager& persistence)
        : server(server), table(table), duels(duels), leagues(leagues), config(config), vehicles(vehicles),
          profile(profile), progression(progression), purchases(purchases), adverts(adverts), persistence(persistence)
    {}

    /// Sends what is owed. Nobody waits for that.
    void SendPending();

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    void Dispose() override { lifetime.Cancel(); }

private:
    Task<> SendAsync(Token token);
    bool IsOutdated() const;

    /// Empty when no vehicle can be shown.
    std::string CreatePayload() const;
    void Complete();

    PvpServerClient& server;
    PvpLeagueCache& table;
    PvpDataManager& duels;
    const PvpLeaguesConfig& leagues;
    const PvpConfig& config;
    const PlayerVehicleDataManager& vehicles;
    const PlayerProfileDataManager& profile;
    const PlayerProgressionDataManager& progression;
    const PurchaseJournal& purchases;
    const AdsDataManager& adverts;
    PersistenceManager& persistence;
    bool isSending = false;
    bool isAskedAgain = false; // meanwhile
    CancellationScope lifetime;
};

} // namespace KV
