#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>
#include <vector>

namespace KV
{

struct PurchasesSaveData
{
    OrderedMap<std::string, std::string> Transactions; // what each of them has granted: products by our ids
    std::vector<std::string> OwnedProducts;            // those that last
    int SpentCents = 0;                                // by our own prices, in US dollars
};
BOOST_DESCRIBE_STRUCT(PurchasesSaveData, (), (Transactions, OwnedProducts, SpentCents))

} // namespace KV
