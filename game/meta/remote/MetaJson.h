#pragma once

#include "engine/data/Json.h"
#include "game/common/UsingEngine.h"

#include <memory>

namespace KV
{

class IapProductsConfig;

/// The publisher's documents about progress. Ways of acquisition have shapes of their own there:
///
///     "Gates": [{ "type": "playerLevel", "level": 4 }, { "type": "bool", "pass": true }]
///     "Method": { "type": "automatic" }
///     "Method": { "type": "inventory", "resource": "SoftCurrency", "amount": 1500 }
///     "Method": { "type": "rewarded", "placement": "UnlockVehicle" }
///     "Method": { "type": "iap", "productId": "vehicle_gecko" }
///
/// Another gate is a JsonError. Another method is logged and stays empty.
Json MetaJson(std::shared_ptr<IapProductsConfig> products);

} // namespace KV
