/*
 * Enters the core's configs, components, restrictions, requirements and contents in the type
 * registry that the caller passes in. Some get an explicit dotted name, the others are added
 * without one. A further core type that data should be able to name needs a line of its own here,
 * and its header among the includes.
 */
#include "game/core/CoreTypes.h"

#include "game/core/AvatarConfig.h"
#include "game/core/GameConfig.h"
#include "game/core/adverts/AdFreePassContent.h"
#include "game/core/adverts/AdsRestrictions.h"
#include "game/core/adverts/NoAdsContent.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/analytics/AnalyticsConfig.h"
#include "game/core/audio/AudioConfig.h"
#include "game/core/audio/HapticsPlayer.h"
#include "game/core/audio/SoundEventBehaviour.h"
#include "game/core/audio/UIButtonSound.h"
#include "game/core/clock/TrustedClockConfig.h"
#include "game/core/debug/DebugApplicationFramerate.h"
#include "game/core/inventory/InventoryItemContent.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/inventory/ItemViewModel.h"
#include "game/core/localization/LocalizationFontFallbacksConfig.h"
#include "game/core/localization/LocalizeStringEventBinder.h"
#include "game/core/localization/LocalizedStringOperator.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/core/rating/RateUsConfig.h"
#include "game/core/restrictions/IRestriction.h"
#include "game/core/scenes/GameCamera.h"
#include "game/core/scenes/WorldSpaceBillboard.h"
#include "game/core/settings/SettingsConfig.h"

namespace KV
{

void RegisterCoreTypes(TypeRegistry& types)
{
    // The string is the type's name in the registry and doesn't follow the C++ name by itself.
    // Renaming the class leaves it as it is, while changing the string cuts off data that uses the
    // old spelling.
    types.Add<BoolRestriction>("KV.Restrictions.BoolRestriction");
    types.Add<AutomaticRequirement>("KV.RequirementsExecution.AutomaticRequirement");
    types.Add<InventoryConfig>("KV.Inventory.InventoryConfig");
    // Requirements don't share one prefix: this one sits under KV.Inventory.Requirements, the next
    // two under KV.RequirementsExecution. A name can't be worked out from its neighbour's, so it
    // has to be copied exactly.
    types.Add<InventoryItemRequirement>("KV.Inventory.Requirements.InventoryItemRequirement");
    types.Add<RewardedRequirement>("KV.RequirementsExecution.RewardedRequirement");
    types.Add<IapRequirement>("KV.RequirementsExecution.IapRequirement");
    // Without a string the name is left to the registry. Look up how it finds one before renaming
    // or moving such a class, since data may refer to it.
    types.Add<IapProductConfig>();
    types.Add<IapProductsConfig>();
    types.Add<InventoryItemContent>("KV.Inventory.Rewards.InventoryItemContent");
    types.Add<ItemViewModel>("KV.Inventory.ItemViewModel");
    types.Add<GameConfig>();
    types.Add<GameCamera>();
    types.Add<WorldSpaceBillboard>();
    types.Add<AvatarConfig>();
    types.Add<AvatarsConfig>();
    types.Add<AdsConfig>();
    types.Add<NoAdsRestriction>();
    types.Add<IsInterstitialShownRestriction>();
    types.Add<NoAdsContent>();
    types.Add<AdFreePassContent>();
    types.Add<AdFreePassOfferConfig>();
    types.Add<AnalyticsConfig>();
    types.Add<RateUsConfig>();

    types.Add<LocalizationFontFallbacksConfig>();
    types.Add<LocalizeStringEventBinder>();
    types.Add<LocalizedStringOperator>();
    types.Add<LocalizedStringToStringOperator>();

    types.Add<SettingsConfig>();
    types.Add<TrustedClockConfig>();
    types.Add<DebugApplicationFramerate>();

    types.Add<AudioConfig>();
    types.Add<SoundEventBehaviour>();
    types.Add<UIButtonSound>();
    types.Add<UIMusicEvent>();
    types.Add<HapticPresetPlayer>();
}

} // namespace KV
