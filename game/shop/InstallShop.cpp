#include "game/shop/InstallShop.h"

#include "engine/data/Assets.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/shop/gifts/FreeHardOfferDataManager.h"
#include "game/shop/gifts/RemoteFreeHardOfferConfigLoader.h"
#include "game/shop/offers/NoAdsOfferDataManager.h"
#include "game/shop/purchases/HostkitIapBackend.h"
#include "game/shop/purchases/IapPurchaseService.h"
#include "game/shop/purchases/PurchaseFulfillment.h"
#include "game/shop/purchases/PurchaseJournal.h"
#include "game/shop/revive/RevivePurchaseService.h"
#include "game/shop/revive/ReviveScreen.h"

namespace KV
{

namespace
{

void InstallPurchases(Builder& builder)
{
    builder.Add<PurchaseJournal>().As<ISavable>();
    builder.Add<PurchaseFulfillment>();
    builder.Add<HostkitIapBackend>().With(StorePlatform::Google).As<IIapBackend>();
    builder.Add<IapPurchaseService>().As<IIapPurchaseService, IGameEntryPointLoadable>();
    builder.Add<IapRequirementExecutor>().As<IRequirementExecutor>();
}

void InstallOffers(Builder& builder)
{
    builder.Use(Assets::Current().Load<NoAdsOfferConfig>("Configs/NoAdsOffer"));
    builder.Add<NoAdsOfferDataManager>().As<ISavable>();
    builder.Use(Assets::Current().Load<FreeHardOfferConfig>("Configs/FreeHardOffer"));
    builder.Add<RemoteFreeHardOfferConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<FreeHardOfferDataManager>().As<ISavable>();
}

} // namespace

void RegisterShopTypes(TypeRegistry& types)
{
    types.Add<ReviveScreenViewModel>();
    types.Add<ReviveScreen>();
    types.Add<NoAdsOfferConfig>();
    types.Add<FreeHardOfferConfig>();
}

void InstallShop(Builder& builder)
{
    InstallPurchases(builder);
    InstallOffers(builder);
    builder.Add<RevivePurchaseService>();
}

} // namespace KV
