#pragma once

#include "game/core/clock/TrustedClock.h"
#include "game/pvp/PvpDataManager.h"
#include "game/pvp/leagues/PvpLeaguesConfig.h"
#include "game/pvp/server/PvpLeagueTable.h"
#include "game/pvp/server/PvpServerClient.h"
#include "saves/BasePersistenceManager.h"
#include "saves/LocalSaveSource.h"

#include <span>

namespace KV
{

/// The rows of a league, and which of them is the player's own; -1 when none is.
struct PvpLeagueRows
{
    std::span<const PvpLeagueCacheRow> Rows;
    int Self = -1;
};

/// The player's league as the server showed it last: opponents come from it, and the table on the screen. It is kept in
/// a file of its own, so that it is there without any network. All that it gives is good until the next frame.
class PvpLeagueCache : public Living,
                       public IGameEntryPointLoadable,
                       public IDisposable,
                       private Durabel::ISavable<PvpLeagueCacheData>
{
public:
    PvpLeagueCache(PvpServerClient& server, const PvpConfig& config, const PvpDataManager& duels,
                   const PvpLeaguesConfig& leagues, const TrustedClock& clock, Durabel::JsonSaveHandler& files);

    /// Asks the server for a newer table, if it is time.
    void RefreshIfStale() { RequestRefresh(false); }

    /// Asks for a whole new one.
    void ForceRefresh() { RequestRefresh(true); }

    /// The server has put the player among those of this shard.
    void HandleSnapshotSynced(std::int64_t shard);

    /// Nothing when the server never showed that league, or long ago. The league that the player has just left is
    /// remembered, too.
    std::optional<PvpLeagueRows> TryGetRows(int league) const;

    /// In which percent of all players somebody with so many trophies is; nothing while that is unknown.
    std::optional<int> TryGetTopPercent(int trophies) const;

    /// How many percent of all players have so many trophies.
    std::optional<int> TryGetShareReaching(int trophies) const;

    /// The league in which the server has the player; -1 before the first upload.
    int ShardLeague() const;

    int ShardPvpVersion() const { return Cache().PvpVersion; }

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    Task<> OnEntryPointLoading() override;

    void Dispose() override { lifetime.Cancel(); }

private:
    class File : public Durabel::BasePersistenceManager<PvpLeagueCacheData>
    {
    public:
        using BasePersistenceManager::BasePersistenceManager;
    };

    void Load(const PvpLeagueCacheData& data) override;

    void Save(PvpLeagueCacheData& data) override { data = cache; }

    /// Read from the file when it is needed first.
    const PvpLeagueCacheData& Cache() const;

    void RequestRefresh(bool force);
    Task<> RefreshAsync(Token token);
    Task<> DownloadAsync(bool force, Token token);
    bool IsStale() const;
    bool TryApply(const std::string& payload);

    PvpServerClient& server;
    const PvpConfig& config;
    const PvpDataManager& duels;
    const PvpLeaguesConfig& leagues;
    const TrustedClock& clock;

    Durabel::BackgroundLocalSaveSource source;
    mutable File file{source};
    PvpLeagueCacheData cache;
    PvpLeagueCacheData previous; // the league that was left last, for as long as the game runs
    bool isRefreshing = false;
    bool isRefreshRequested = false, isForceRequested = false; // meanwhile
    CancellationScope lifetime;
};

} // namespace KV
