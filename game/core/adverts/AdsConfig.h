#pragma once

#include "engine/data/Asset.h"
#include "game/core/inventory/ItemValue.h"
#include "game/core/restrictions/IRestriction.h"

#include <vector>

namespace KV
{

enum class AdsBannerDisplayMode : std::uint8_t
{
    Default,
    CoreOnly // each new window hides it
};
BOOST_DESCRIBE_ENUM(AdsBannerDisplayMode, Default, CoreOnly)

/// Where adverts are shown, and what they bring.
class AdsConfig : public Asset
{
public:
    Restrictions AdBannerRestrictions; // when the banner may be shown
    AdsBannerDisplayMode BannerDisplayMode = AdsBannerDisplayMode::Default;

    // Whoever watches an advert after a battle gets more of its reward.
    Restrictions RewardMultiplierRestrictions;
    int RewardedMultiplier = 2;
    std::vector<ItemType> MultipliedResources = {ItemType::SoftCurrency, ItemType::Components};
    bool MultiplyDefeatRewards = true;

    static void Mark(Marks<AdsConfig>& marks) { marks[&AdsConfig::RewardedMultiplier].AtLeast(1); }

private:
    BOOST_DESCRIBE_CLASS(AdsConfig, (Asset),
                         (AdBannerRestrictions, BannerDisplayMode, RewardMultiplierRestrictions, RewardedMultiplier,
                          MultipliedResources, MultiplyDefeatRewards),
                         (), ())
};

} // namespace KV
