#pragma once

#include "engine/inject/All.h"
#include "game/meta/profile/ITrophies.h"

#include <string>

namespace KV
{

class InventoryStorage;
class InventoryConfig;
class MetaProgressionConfigProvider;
class PlayerProfileDataManager;
class PlayerProgressionDataManager;
class PlayerVehicleDataManager;

/// How far the player has come, for every report of a level.
class GameAnalyticsMetaInfoProvider
{
public:
    GameAnalyticsMetaInfoProvider(const InventoryStorage& inventory, std::shared_ptr<InventoryConfig> items,
                                  const MetaProgressionConfigProvider& meta, const PlayerProfileDataManager& profile,
                                  const PlayerProgressionDataManager& progression,
                                  const PlayerVehicleDataManager& vehicles, All<ITrophies> trophies);

    /// A JSON object, as things stand now.
    std::string MetaInfo() const;

private:
    const InventoryStorage& inventory;
    std::shared_ptr<InventoryConfig> items;
    const MetaProgressionConfigProvider& meta;
    const PlayerProfileDataManager& profile;
    const PlayerProgressionDataManager& progression;
    const PlayerVehicleDataManager& vehicles;
    All<ITrophies> trophies; // none without duels
};

} // namespace KV
