/*
 * Uploads a snapshot of the player, one call at a time, while the saved data says that one is
 * pending. A request made during an upload only raises isAskedAgain, and the loop in SendAsync
 * then builds a new payload from the data of that moment. An answer settles the debt, even a
 * rejection; without an answer it stays for a later SendPending.
 */
#include "game/pvp/server/PvpSnapshotSync.h"

#include "engine/async/Combine.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "partners/GameServerData.h"

#include <boost/json/value.hpp>

namespace KV
{

namespace
{

#ifdef HOUSE_RELEASE
constexpr bool IsDevelopment = false;
#else
constexpr bool IsDevelopment = true;
#endif

/// The shard in which the server has put the player; 0 when the answer names none.
std::optional<std::int64_t> TryParseShard(const std::string& reply)
{
    try
    {
        const JsonValue tree = ParseTree(reply);
        const JsonValue* shard = tree.as_object().if_contains("shard");
        // A reply without a shard gives 0. One that isn't a JSON object, or whose shard isn't a
        // whole number, throws and ends as nullopt, which leaves the table as it was.
        return shard ? shard->to_number<std::int64_t>() : 0;
    }
    catch (const std::exception& error)
    {
        Log::Warning(std::string("Unexpected PvP snapshot response: ") + error.what());
        return std::nullopt;
    }
}

} // namespace

Task<> PvpSnapshotSync::OnEntryPointLoading()
{
    const PvpSaveData& data = duels.Data();
    // A snapshot that is owed already goes out anyway, so the comparison matters only when none
    // is.
    if (!data.SnapshotPending && !data.SnapshotVehicleId.empty() && IsOutdated())
        duels.RequestSnapshot(data.SnapshotVehicleId);
    SendPending();
    return {};
}

/// The server has the player in another league, or among the players of another version.
bool PvpSnapshotSync::IsOutdated() const
{
    const int league = table.ShardLeague();
    // With the table's league at 2 and trophies that now give 3, this is true. A negative league
    // skips both comparisons.
    return league >= 0 &&
           (league != leagues.IndexOf(duels.Data().Trophies) || table.ShardPvpVersion() != config.Version);
}

void PvpSnapshotSync::SendPending()
{
    if (lifetime.IsCancelled() || !duels.Data().SnapshotPending) return;
    // Raised for the first upload too, because the loop in SendAsync needs it for each round.
    isAskedAgain = true;
    if (!isSending) Forget(SendAsync(lifetime.GetToken()), this);
}

Task<> PvpSnapshotSync::SendAsync(Token token)
{
    isSending = true;
    // The flag is taken down before the payload is read, so a request that comes during the call
    // leads to another round.
    while (std::exchange(isAskedAgain, false) && !token.IsCancelled())
    {
        const std::string payload = CreatePayload();
        if (payload.empty())
        {
            duels.CompleteSnapshot();
            break;
        }
        const PvpServerResponse reply = co_await server.CallAsync("pvp_sync", payload, token);
        // The mark stays pending, so the next SendPending tries again.
        if (reply.Status == PvpServerStatus::Unavailable || reply.Status == PvpServerStatus::Canceled) break;
        // After a change during the call the server holds old data, and the debt stays for the
        // next round.
        if (!isAskedAgain) Complete();
        if (reply.Status == PvpServerStatus::Rejected)
            Log::Warning("The PvP server rejected the snapshot.");
        else if (const auto shard = TryParseShard(reply.Payload))
            table.HandleSnapshotSynced(*shard);
    }
    isSending = false;
}

void PvpSnapshotSync::Complete()
{
    // The mark comes down before the save; the other way round, the save could still hold it and
    // lead to another upload.
    duels.CompleteSnapshot();
    persistence.Save();
}

std::string PvpSnapshotSync::CreatePayload() const
{
    const PvpSaveData& data = duels.Data();
    // A vehicle that the player no longer owns gives way to his current one.
    const bool isOwned = vehicles.IsOwned(data.SnapshotVehicleId);
    const VehicleBuildPointer build =
        vehicles.GetBuild(isOwned ? data.SnapshotVehicleId : vehicles.Current().Value().Id);
    if (!build) return {};

    Partners::PlayerSnapshot shown{.Name = profile.PublicName(),
                                   .Tank = build->VehicleId,
                                   .AppVersion = Application::Current().Version(),
                                   .Avatar = profile.AvatarNumber(),
                                   .Trophies = data.Trophies,
                                   .League = leagues.IndexOf(data.Trophies),
                                   .Level = progression.Level(),
                                   .Upgrades = {build->Stars, build->Step},
                                   .Matches = data.Matches,
                                   .Wins = data.Wins,
                                   .Losses = data.Losses,
                                   .Forfeits = data.Forfeits,
                                   .PvpVersion = config.Version,
                                   .SpentCents = purchases.SpentCents(),
                                   .Interstitials = adverts.InterstitialsViewsCounter.Value(),
                                   .Rewarded = adverts.RewardedViewsCounter.Value(),
                                   .Development = IsDevelopment};
    for (const VehicleBuildProjectile& projectile : build->Projectiles)
        shown.Ammo.emplace_back(projectile.ProjectileId, projectile.UpgradeStep);
    return WriteJson(shown, Json::Plain);
}

} // namespace KV
