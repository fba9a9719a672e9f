#pragma once

#include "engine/core/Living.h"
#include "engine/data/Asset.h"
#include "engine/data/Marks.h"
#include "game/core/inventory/ItemValue.h"

#include <memory>
#include <vector>

namespace KV
{

class AdsConfig : public Asset
{
public:
    int RewardedMultiplier = 2; // of a battle's reward, for whoever watches an advert afterwards
    std::vector<ItemType> MultipliedResources = {ItemType::SoftCurrency, ItemType::Components};
    bool MultiplyDefeatRewards = true;

    static void Mark(Marks<AdsConfig>& marks) { marks[&AdsConfig::RewardedMultiplier].AtLeast(1); }

private:
    BOOST_DESCRIBE_CLASS(AdsConfig, (Asset), (RewardedMultiplier, MultipliedResources, MultiplyDefeatRewards), (), ())
};

/// What the game knows about adverts, whoever shows them.
class AdsDataManager : public Living
{
public:
    explicit AdsDataManager(std::shared_ptr<AdsConfig> config) : config(std::move(config)) {}

    const AdsConfig& Config() const { return *config; }

private:
    std::shared_ptr<AdsConfig> config;
};

} // namespace KV
