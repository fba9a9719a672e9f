/*
 * Tells the dependency builder which services make up the game's core, and under which interfaces
 * they are found. InstallCore adds commands, scenes and analytics itself, then lets the
 * environment, the economy, the advert services and the saves add theirs. InstallEconomy can also
 * be called without the rest: it brings the advert data but no IAdsService, though
 * NoAdsRestrictionProcessor takes one, so such a caller has to register its own. Configs are
 * loaded while the installers run; the services are handed over as types or factories.
 */
#include "game/core/InstallCore.h"

#include "engine/data/Assets.h"
#include "game/core/InstallEnvironment.h"
#include "game/core/adverts/AdFreePassAdsService.h"
#include "game/core/adverts/AdFreePassContent.h"
#include "game/core/adverts/AdsBannerController.h"
#include "game/core/adverts/AdsRestrictions.h"
#include "game/core/adverts/GuardedAdsService.h"
#include "game/core/adverts/MoravelAdsService.h"
#include "game/core/adverts/NoAdsContent.h"
#include "game/core/adverts/RemoteAdFreePassOfferConfigLoader.h"
#include "game/core/adverts/RemoteAdsConfigLoader.h"
#include "game/core/adverts/RewardedRequirement.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/inventory/InventoryAnalyticsTracker.h"
#include "game/core/inventory/InventoryItemContent.h"
#include "game/core/inventory/InventoryItemRequirement.h"
#include "game/core/inventory/ItemViewModel.h"
#include "game/core/purchases/IapProductsConfig.h"
#include "game/core/requirements/RequirementsExecutor.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/core/save/InstallSaves.h"
#include "game/core/scenes/ScenesManager.h"

namespace KV
{

namespace
{

/// From the inside out: the publisher, the player's pass, and the guard that the game talks to.
void InstallAdvertServices(Builder& builder)
{
    // Registered as an entry point but not as IAdsService, so that whoever asks for the interface
    // doesn't reach the publisher past the two layers below.
    builder.Add<MoravelAdsService>().As<IGameEntryPointLoadable>();
    // Made by hand because the constructor takes a plain IAdsService&. Resolved by type, that
    // would be the guard, which itself wraps this layer, and the two would need each other in a
    // circle.
    builder.Make<AdFreePassAdsService>([](Scope& scope) {
        return std::make_unique<AdFreePassAdsService>(scope.Get<MoravelAdsService>(),
                                                      scope.Get<AdFreePassDataManager>());
    });
    // Of the three, only the guard answers to IAdsService. A call that is passed all the way goes
    // from the guard to the pass and then to the publisher.
    builder
        .Make<GuardedAdsService>(
            [](Scope& scope) { return std::make_unique<GuardedAdsService>(scope.Get<AdFreePassAdsService>()); })
        .As<IAdsService>();
    builder.Add<AdsBannerController>();
}

/// All of adverts but those who show them.
void InstallAdvertData(Builder& builder)
{
    builder.Use(Assets::Current().Load<AdsConfig>("Configs/Ads"));
    builder.Add<RemoteAdsConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<AdsDataManager>().As<ISavable>();
    builder.Use(Assets::Current().Load<AdFreePassOfferConfig>("Configs/AdFreePassOffer"));
    builder.Add<RemoteAdFreePassOfferConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<AdFreePassDataManager>().As<ISavable>();
    // Processors and executors go in under a shared interface, so a new kind of content,
    // restriction or requirement needs a line like these.
    builder.Add<NoAdsContentProcessor>().As<IGameContentProcessor>();
    builder.Add<AdFreePassContentProcessor>().As<IGameContentProcessor>();
    builder.Add<IsInterstitialShownRestrictionProcessor>().As<IRestrictionProcessor>();
    builder.Add<NoAdsRestrictionProcessor>().As<IRestrictionProcessor>();
    builder.Add<ExternalRequirementOperation>();
    builder.Add<RewardedRequirementExecutor>().As<IRequirementExecutor>();
}

/// Old saves name what was bought: the catalogue tells what that had cost.
void InstallProgress(Builder& builder)
{
    const auto products = Assets::Current().Load<IapProductsConfig>("Configs/IapProducts");
    // The lambda holds its own copy of the products handle, since it may be called after this
    // function has returned.
    InstallSaves(builder, [products](std::string_view id) -> std::optional<Migration_1_1_1::Product> {
        const auto product = products->Find(id);
        // An id that the catalogue doesn't know gives nothing, which is not the same as a product
        // that costs zero.
        if (!product) return std::nullopt;
        // A consumable with a fallback price of 499 cents, for example, gives {true, 499}.
        return Migration_1_1_1::Product{product->Kind == IapProductKind::Consumable, product->FallbackPriceCents()};
    });
}

} // namespace

void InstallEconomy(Builder& builder)
{
    InstallAdvertData(builder);
    builder.Use(Assets::Current().Load<InventoryConfig>("Configs/Inventory"));
    builder.Use(Assets::Current().Load<IapProductsConfig>("Configs/IapProducts"));
    builder.Add<InventoryStorage>().As<ISavable>();
    builder.Add<ItemViewModelFactory>();

    builder.Add<GameContentGrantingSystem>().As<IGameContentHandler>();
    builder.Add<InventoryItemContentProcessor>().As<IGameContentProcessor>();
    builder.Add<RequirementsExecutor>();
    builder.OnBuilt([](Scope& scope) { scope.Get<RequirementsExecutor>(); }); // finds doubled executors at once
    builder.Add<InventoryItemExecutor>().As<IRequirementExecutor>();
    builder.Add<AutomaticRequirementExecutor>().As<IRequirementExecutor>();
    builder.Add<RestrictionsProcessor>();
    builder.Add<BoolRestrictionProcessor>().As<IRestrictionProcessor>();
}

void InstallCore(Builder& builder)
{
    // The one registration here with a lifetime of its own; the others take the builder's default.
    builder.Add<CommandsFactory>(Lifetime::Scoped);
    builder.Add<ScenesManager>();
    builder.Use(Assets::Current().Load<AnalyticsConfig>("Configs/Analytics"));
    builder.Add<AnalyticsService>().As<IGameEntryPointLoadable>();
    builder.Add<InventoryAnalyticsTracker>().As<IGameEntryPointLoadable>();
    InstallEnvironment(builder);
    InstallEconomy(builder);
    InstallAdvertServices(builder);
    InstallProgress(builder);
}

} // namespace KV
