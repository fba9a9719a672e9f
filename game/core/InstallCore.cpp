#include "game/core/InstallCore.h"

#include "engine/data/Assets.h"
#include "game/core/InstallEnvironment.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/MoravelAdsService.h"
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

void InstallAdverts(Builder& builder)
{
    builder.Use(Assets::Current().Load<AdsConfig>("Configs/Ads"));
    builder.Add<AdsDataManager>();
    builder.Add<MoravelAdsService>().As<IAdsService>();
    builder.Add<ExternalRequirementOperation>();
    builder.Add<RewardedRequirementExecutor>().As<IRequirementExecutor>();
}

/// Old saves name what was bought: the catalogue tells what that had cost.
void InstallProgress(Builder& builder)
{
    const auto products = Assets::Current().Load<IapProductsConfig>("Configs/IapProducts");
    InstallSaves(builder, [products](std::string_view id) -> std::optional<Migration_1_1_1::Product> {
        const auto product = products->Find(id);
        if (!product) return std::nullopt;
        return Migration_1_1_1::Product{product->Kind == IapProductKind::Consumable, product->FallbackPriceCents()};
    });
}

} // namespace

void InstallEconomy(Builder& builder)
{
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
    builder.Add<CommandsFactory>(Lifetime::Scoped);
    builder.Add<ScenesManager>();
    builder.Use(Assets::Current().Load<AnalyticsConfig>("Configs/Analytics"));
    builder.Add<AnalyticsService>().As<IGameEntryPointLoadable>();
    builder.Add<InventoryAnalyticsTracker>().As<IGameEntryPointLoadable>();
    InstallEnvironment(builder);
    InstallEconomy(builder);
    InstallAdverts(builder);
    InstallProgress(builder);
}

} // namespace KV
