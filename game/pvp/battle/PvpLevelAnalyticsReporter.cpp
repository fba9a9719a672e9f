/*
 * Reports a duel as an extra level under the id of its map. TrackStarted fixes the number of the
 * duel, and the reports at the end repeat it. AddRepairs extends the caller's meta for all three.
 */
#include "game/pvp/battle/PvpLevelAnalyticsReporter.h"

#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

namespace KV
{

namespace
{

constexpr std::string_view Context = R"({"m":"pvp"})";

} // namespace

void PvpLevelAnalyticsReporter::TrackStarted(const std::string& meta)
{
    // Kept, since the count may have changed by the end: after 7 matches this one is number 8 in
    // each of its reports.
    number = duels.Data().Matches + 1;
    analytics.TrackLevelExtraStart(match.Map->Id(), number, AddRepairs(meta), Context);
}

void PvpLevelAnalyticsReporter::TrackCompleted(float, const BattleAnalyticsData& battle, const std::string& meta)
{
    analytics.TrackLevelExtraCompletion(match.Map->Id(), number, WriteJson(battle, Json::Report), AddRepairs(meta),
                                        Context);
}

void PvpLevelAnalyticsReporter::TrackFailed(float, GameFailReason reason, const BattleAnalyticsData& battle,
                                            const std::string& meta)
{
    analytics.TrackLevelExtraFail(match.Map->Id(), number, reason, WriteJson(battle, Json::Report), AddRepairs(meta),
                                  Context);
}

std::string PvpLevelAnalyticsReporter::AddRepairs(const std::string& meta) const
{
    boost::json::array repairing;
    // Only owned vehicles that aren't ready are listed. If there are none, an empty list is
    // written.
    for (const auto& vehicle : settings.Vehicles())
        if (vehicles.IsOwned(vehicle->Id()) && !duels.IsReady(vehicle->Id())) repairing.emplace_back(vehicle->Id());
    JsonValue tree = ParseTree(meta);
    // The meta has to be a JSON object. An entry already under this name is replaced.
    tree.as_object()["repairing_tanks"] = std::move(repairing);
    return WriteTree(tree);
}

} // namespace KV
