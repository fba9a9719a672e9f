/*
 * Resets an early record to one completed level and a small starting stock, but only if none of
 * the later sections exist yet and at least one level was finished. Every check comes before the
 * first write, so returning false leaves the tree as it was.
 */
#include "game/core/save/migrations/Migration_1_0_3.h"

#include "game/core/save/migrations/TreeTools.h"

#include <algorithm>

using namespace Engine;

namespace KV
{

bool Migration_1_0_3::Change(boost::json::object& record) const
{
    constexpr std::string_view later[] = {"Inventory",         "PlayerProgression", "PlayerVehicles",
                                          "PlayerProjectiles", "BattleRewards",     "PlayerProfile"};
    // A section that is present but null counts as missing too.
    if (!std::ranges::all_of(later, [&](std::string_view section) { return IsMissing(record, section); })) return false;

    boost::json::object* levels = FindObject(record, "Levels");
    if (!levels || IsMissing(*levels, "CompletedCount")) return false;
    if (ReadTree<int>(levels->at("CompletedCount"), Json::Plain) < 1) return false;

    (*levels)["CompletedCount"] = 1;
    levels->stable_erase("PendingLevelNumber");
    levels->stable_erase("PendingRandomLevelId");
    record["Inventory"] = {{"Items", {{"1", 200}, {"3", 10}}}};
    record["PlayerProgression"] = {{"Level", 1}, {"Experience", 70}};
    return true;
}

} // namespace KV
