/*
 * Checks the remote adverts settings on a copy before the base class gets them. A faulty list is
 * logged and dropped alone, so the other members still go through.
 */
#include "game/core/adverts/RemoteAdsConfigLoader.h"

#include "engine/core/Log.h"

#include <algorithm>

namespace KV
{

namespace
{

/// Each known kind once at most.
bool AreValidMultipliedResources(std::vector<ItemType> types)
{
    // Sorting brings duplicates together for adjacent_find: 2, 1, 2 becomes 1, 2, 2 and fails. An
    // empty list passes.
    std::ranges::sort(types);
    return std::ranges::all_of(types, IsCurrency) && std::ranges::adjacent_find(types) == types.end();
}

} // namespace

void RemoteAdsConfigLoader::LoadRemoteData(const RemoteAdsData& data)
{
    RemoteAdsData sound = data;
    if (data.RewardMultiplierRestrictions && std::ranges::count(*data.RewardMultiplierRestrictions, nullptr) > 0)
    {
        Log::Error("Ads remote config: RewardMultiplierRestrictions must not contain null entries.");
        sound.RewardMultiplierRestrictions.reset();
    }
    // Raised to at least 1: 0 and -3 become 1, while 3 stays.
    if (data.RewardedMultiplier) sound.RewardedMultiplier = std::max(1, *data.RewardedMultiplier);
    if (data.MultipliedResources && !AreValidMultipliedResources(*data.MultipliedResources))
    {
        Log::Error("Ads remote config: MultipliedResources must hold unique items.");
        sound.MultipliedResources.reset();
    }
    RemoteFieldsLoader::LoadRemoteData(sound);
}

} // namespace KV
