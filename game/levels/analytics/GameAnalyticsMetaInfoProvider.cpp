/*
 * Gathers the player's resources, profile counters and duel standing into one record and writes it
 * as JSON text. The provider caches nothing: each call reads its sources anew, so a text made at
 * the start of a battle can differ from one made at its end. Some figures come straight from the
 * profile and others from the statistics about it.
 */
#include "game/levels/analytics/GameAnalyticsMetaInfoProvider.h"

#include "engine/data/Json.h"
#include "game/core/inventory/InventoryStorage.h"
#include "game/meta/profile/PlayerProfileStatistics.h"

namespace KV
{

namespace
{

struct GameAnalyticsMetaData
{
    OrderedMap<std::string, int> Resources;
    int UnlockedTanks = 0;
    int PlayerLevel = 0;
    float WinRate = 0, Accuracy = 0; // in percent
    int Wins = 0, Losses = 0, ShotsTotal = 0, HitsTotal = 0;
    int Trophies = 0;
    int League = 0; // 0 before the first duel
};
// The writer finds the members through this list, so a new field has to be named here as well to
// reach the report.
BOOST_DESCRIBE_STRUCT(GameAnalyticsMetaData, (),
                      (Resources, UnlockedTanks, PlayerLevel, WinRate, Accuracy, Wins, Losses, ShotsTotal, HitsTotal,
                       Trophies, League))

} // namespace

GameAnalyticsMetaInfoProvider::GameAnalyticsMetaInfoProvider(const InventoryStorage& inventory,
                                                             std::shared_ptr<InventoryConfig> items,
                                                             const PlayerProfileDataManager& profile,
                                                             const PlayerProfileStatistics& statistics,
                                                             All<ITrophies> trophies)
    : inventory(inventory), items(std::move(items)), profile(profile), statistics(statistics),
      trophies(std::move(trophies))
{}

std::string GameAnalyticsMetaInfoProvider::MetaInfo() const
{
    GameAnalyticsMetaData info;
    // The configured items decide which keys appear, not what the player owns. The enumerator's
    // name is the key, so renaming one renames it in the report too.
    for (const auto& [type, config] : items->Items)
        info.Resources[EnumName(type)] = inventory.GetItemData(type).Quantity.Value();
    info.UnlockedTanks = statistics.TanksUnlocked();
    info.PlayerLevel = statistics.Level();
    info.Wins = statistics.Wins();
    info.Losses = profile.Losses().Value();
    info.WinRate = statistics.WinRatePercent();
    info.Accuracy = statistics.AccuracyPercent();
    info.ShotsTotal = profile.Shots().Value();
    info.HitsTotal = profile.Hits().Value();
    // Without an element both figures stay 0; with several, the last one counts.
    for (const ITrophies& duels : trophies)
    {
        info.Trophies = duels.Trophies();
        info.League = duels.League();
    }
    return WriteJson(info, Json::Report);
}

} // namespace KV
