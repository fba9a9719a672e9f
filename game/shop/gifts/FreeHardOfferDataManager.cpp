/*
 * Keeps the counts of the daily gift with the moment when they are next cleared, and applies the
 * remote settings that they are measured against. The counters change in memory alone: whoever
 * calls RefreshPeriod or RecordClaim sees to saving.
 */
#include "game/shop/gifts/FreeHardOfferDataManager.h"

#include "engine/core/Log.h"
#include "game/core/clock/DailyReset.h"
#include "game/shop/gifts/RemoteFreeHardOfferConfigLoader.h"

#include <limits>

namespace KV
{

bool FreeHardOfferDataManager::RefreshPeriod(UtcTime utcNow)
{
    const bool isOver = saved.NextReset <= utcNow;
    // An end further off than LongestDay can't belong to this day, as when the clock has gone
    // back. It is worked out again from now, but the counts stay, so no gift is won by it.
    const bool isFarAhead = saved.NextReset - utcNow > LongestDay;
    if (!isOver && !isFarAhead) return false;
    if (isOver && saved.NextReset != UtcTime()) saved.FreeClaimsUsed = saved.RewardedClaimsUsed = 0;
    saved.NextReset = FindReset(utcNow, config.DailyResetTime, isOver ? saved.NextReset : UtcTime());
    return true;
}

void FreeHardOfferDataManager::RecordClaim(bool isRewarded)
{
    int& used = isRewarded ? saved.RewardedClaimsUsed : saved.FreeClaimsUsed;
    if (used < std::numeric_limits<int>::max()) used++;
}

void FreeHardOfferDataManager::Load(const SaveData& data)
{
    saved = data.FreeHardOffer;
    // A negative count would add gifts: with 1 a day and -2 used, GetRemaining would give 3.
    saved.FreeClaimsUsed = std::max(0, saved.FreeClaimsUsed);
    saved.RewardedClaimsUsed = std::max(0, saved.RewardedClaimsUsed);
}

void RemoteFreeHardOfferConfigLoader::LoadRemoteData(const RemoteFreeHardOfferConfigData& data)
{
    // A copy, so that a bad reset time can be dropped while the other fields still apply.
    RemoteFreeHardOfferConfigData sound = data;
    if (data.DailyResetTime && !data.DailyResetTime->IsTimeOfDay())
    {
        Log::Error("FreeHardOffer remote config: the reset time must be a time of day. The local time is retained.");
        sound.DailyResetTime.reset();
    }
    RemoteFieldsLoader::LoadRemoteData(sound);
    // Has to follow the base class's call, as it limits the values that config holds by then.
    for (const auto amount : {&FreeHardOfferConfig::RewardAmount, &FreeHardOfferConfig::FreeClaimsPerDay,
                              &FreeHardOfferConfig::RewardedClaimsPerDay})
        config.*amount = Limited(amount, config.*amount);
}

} // namespace KV
