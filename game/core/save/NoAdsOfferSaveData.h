#pragma once

#include "engine/data/TypeOf.h"

namespace KV
{

struct NoAdsOfferSaveData
{
    bool HasBeenShown = false;
    int InterstitialsViewsCooldownEnd = 0; // from how many seen adverts on it may come again
};
BOOST_DESCRIBE_STRUCT(NoAdsOfferSaveData, (), (HasBeenShown, InterstitialsViewsCooldownEnd))

} // namespace KV
