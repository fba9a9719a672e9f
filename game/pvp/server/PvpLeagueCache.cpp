/*
 * Keeps the last league table that the server sent, answers questions about it from memory, and
 * renews it when it is old or a new one is demanded. Every reading goes through Cache(), which
 * loads the file on first use. Requests only set flags, and a single loop, RefreshAsync, works
 * them off one download at a time. A good reply replaces the table, stamps it with the time and
 * saves it; a failed one leaves everything as it was.
 */
#include "game/pvp/server/PvpLeagueCache.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"

namespace KV
{

namespace
{

struct PvpTableRequest
{
    std::int64_t Shard = 0, Version = 0;
    int League = 0;

    static void Mark(Marks<PvpTableRequest>& marks)
    {
        marks[&PvpTableRequest::Shard].Named("shard");
        marks[&PvpTableRequest::Version].Named("ver");
        marks[&PvpTableRequest::League].Named("lg");
    }
};
BOOST_DESCRIBE_STRUCT(PvpTableRequest, (), (Shard, Version, League))

} // namespace

PvpLeagueCache::PvpLeagueCache(PvpServerClient& server, const PvpConfig& config, const PvpDataManager& duels,
                               const PvpLeaguesConfig& leagues, const TrustedClock& clock,
                               Durabel::JsonSaveHandler& files)
    : server(server), config(config), duels(duels), leagues(leagues), clock(clock), source(files, "pvp_cache", "")
{
    file.Register(*this);
}

void PvpLeagueCache::Load(const PvpLeagueCacheData& data)
{
    cache = data;
    // The file may hold any number; within these bounds the subtraction in IsStale can't overflow.
    cache.DownloadedAtUtcTicks = std::clamp<std::int64_t>(cache.DownloadedAtUtcTicks, 0, LastTick.count());
}

const PvpLeagueCacheData& PvpLeagueCache::Cache() const
{
    if (!file.IsLoaded()) file.Load();
    return cache;
}

/// Without an upload the server has no place for the player, and one that is still owed asks for the table by itself.
Task<> PvpLeagueCache::OnEntryPointLoading()
{
    if (!duels.Data().SnapshotVehicleId.empty() && !duels.Data().SnapshotPending) RefreshIfStale();
    return {};
}

void PvpLeagueCache::HandleSnapshotSynced(std::int64_t shard)
{
    // A table of another shard shows other players, so it is replaced whatever its age; for the
    // same shard age decides.
    RequestRefresh(shard != Cache().Shard);
}

// ---- What it knows

std::optional<PvpLeagueRows> PvpLeagueCache::TryGetRows(int league) const
{
    // The current table comes before the previous one. The first with this league decides, even if
    // it has no rows.
    for (const PvpLeagueCacheData* table : {&Cache(), &previous})
        if (table->League == league)
            return table->Rows.empty() ? std::nullopt : std::optional(PvpLeagueRows{table->Rows, table->Self});
    return std::nullopt;
}

// Needs thresholds in falling order. With {900, 700, 500}, 750 trophies first reach 700, at index
// 1, which gives 2. With 400 none is reached, and the result is held at the last percent, 3.
std::optional<int> PvpLeagueCache::TryGetTopPercent(int trophies) const
{
    const std::vector<int>& thresholds = Cache().TopThresholds;
    if (thresholds.empty()) return std::nullopt;
    const auto reached = std::ranges::find_if(thresholds, [&](int threshold) { return threshold <= trophies; });
    return static_cast<int>(std::min(reached - thresholds.begin() + 1, std::ssize(thresholds)));
}

// Counts the thresholds at or above the number: with {900, 700, 500}, 700 trophies give 2. For 950
// the count is 0, raised to 1 so that the share is never shown as nothing.
std::optional<int> PvpLeagueCache::TryGetShareReaching(int trophies) const
{
    const std::vector<int>& thresholds = Cache().TopThresholds;
    if (thresholds.empty()) return std::nullopt;
    const auto reaching = std::ranges::count_if(thresholds, [&](int threshold) { return threshold >= trophies; });
    return std::max(1, static_cast<int>(reaching));
}

int PvpLeagueCache::ShardLeague() const
{
    return Cache().Shard < 1 ? -1 : Cache().League;
}

// ---- How it learns

void PvpLeagueCache::RequestRefresh(bool force)
{
    if (lifetime.IsCancelled()) return;
    isRefreshRequested = true;
    // Added up, not overwritten: a plain request after a forced one must not weaken it.
    isForceRequested |= force;
    if (!isRefreshing) Forget(RefreshAsync(lifetime.GetToken()), this);
}

/// What is asked for meanwhile takes one more round.
Task<> PvpLeagueCache::RefreshAsync(Token token)
{
    isRefreshing = true;
    // The flag is cleared before the download, so a request that arrives during the wait sets it
    // again and gets its own round.
    while (std::exchange(isRefreshRequested, false) && !token.IsCancelled())
    {
        const bool force = std::exchange(isForceRequested, false);
        if (force || IsStale()) co_await DownloadAsync(force, token);
    }
    isRefreshing = false;
}

bool PvpLeagueCache::IsStale() const
{
    const TimeSpan age(clock.UtcNow().time_since_epoch().count() - Cache().DownloadedAtUtcTicks);
    // A negative age means that the clock now stands before the download; that counts as old, or
    // the table might stay for very long.
    return age < TimeSpan::zero() || age >= std::chrono::minutes(config.LeagueTableRefreshMinutes);
}

Task<> PvpLeagueCache::DownloadAsync(bool force, Token token)
{
    // Cache() stands first because braces evaluate from left to right: the file is loaded before
    // cache.Version is read directly. Version 0 is that of an empty cache, so a forced request
    // claims to have no table.
    const PvpTableRequest request{Cache().Shard, force ? 0 : cache.Version, leagues.IndexOf(duels.Data().Trophies)};
    const PvpServerResponse reply = co_await server.CallAsync("pvp_table", WriteJson(request, Json::Plain), token);
    // The old time stays after a failure, so a stale table is still stale at the next request.
    if (reply.Status != PvpServerStatus::Success || !TryApply(reply.Payload)) co_return;
    cache.DownloadedAtUtcTicks = clock.UtcNow().time_since_epoch().count();
    file.Save();
}

bool PvpLeagueCache::TryApply(const std::string& payload)
{
    try
    {
        PvpTableReply reply = PvpTableReply::Read(payload);
        cache.TopThresholds = std::move(reply.TopThresholds);
        if (reply.IsSame) return true;
        // The thresholds were moved into the cache above, for replies without a table. They move
        // on into the new table here, before the cache is replaced.
        reply.Table.TopThresholds = std::move(cache.TopThresholds);
        // Only a change of league fills this; a newer table of the same league leaves the
        // remembered one alone.
        if (reply.Table.League != cache.League && !cache.Rows.empty()) previous = std::move(cache);
        cache = std::move(reply.Table);
        return true;
    }
    catch (const std::exception& error)
    {
        Log::Warning(std::string("Unexpected PvP table response: ") + error.what());
        return false;
    }
}

} // namespace KV
