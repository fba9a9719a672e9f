#pragma once

#include "engine/inject/All.h"
#include "game/meta/profile/ITrophies.h"

#include <string>

namespace KV
{

class InventoryStorage;
class InventoryConfig;
class PlayerProfileDataManager;
class PlayerProfileStatistics;

/// How far the player has come, for every report of a level.
class GameAnalyticsMetaInfoProvider
{
public:
    GameAnalyticsMetaInfoProvider(const InventoryStorage& inventory, std::shared_ptr<InventoryConfig> items,
                                  const PlayerProfileDataManager& profile, const PlayerProfileStatistics& statistics,
                                  All<ITrophies> trophies);

    /// A JSON object, as things stand now.
    std::string MetaInfo() const;

private:
    const InventoryStorage& inventory;
    std::shared_ptr<InventoryConfig> items;
    const PlayerProfileDataManager& profile;
    const PlayerProfileStatistics& statistics;
    All<ITrophies> trophies; // none without duels
};

} // namespace KV
