#pragma once

#include "engine/core/DateTime.h"
#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

struct AdCooldownCounterData
{
    int Counter = 0;
    UtcTime CooldownEnd;
};
BOOST_DESCRIBE_STRUCT(AdCooldownCounterData, (), (Counter, CooldownEnd))

struct AdsSaveData
{
    bool IsNoAdsMode = false;
    int InterstitialsViewCounter = 0;
    int RewardedViewCounter = 0;

    // Nothing in the game looks at these any more; they stay for those who still find them in a save.
    OrderedMap<std::string, AdCooldownCounterData> CooldownCounters;
    int LevelsWithoutAds = 0;
};
BOOST_DESCRIBE_STRUCT(AdsSaveData, (),
                      (IsNoAdsMode, InterstitialsViewCounter, RewardedViewCounter, CooldownCounters, LevelsWithoutAds))

} // namespace KV
