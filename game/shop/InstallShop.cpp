/*
 * Tells the container and the type registry what the shop consists of. InstallShop registers the
 * services that work without a screen: purchases, offers, exchange and revive. InstallShopScreens
 * adds the view models and controllers that show them, and RegisterShopTypes names the configs,
 * view models and windows. What is listed under As is the role in which the rest of the game can
 * find a service without knowing its class.
 */
#include "game/shop/InstallShop.h"

#include "engine/data/Assets.h"
#include "game/core/purchases/IapRequirement.h"
#include "game/shop/ShopAlertsSystem.h"
#include "game/shop/ShopDebugOptions.h"
#include "game/shop/exchange/ShopExchangeService.h"
#include "game/shop/gifts/FreeHardOfferService.h"
#include "game/shop/gifts/RemoteFreeHardOfferConfigLoader.h"
#include "game/shop/offers/NoAdsOfferDataManager.h"
#include "game/shop/offers/NoAdsOffersWindow.h"
#include "game/shop/purchases/HostkitIapBackend.h"
#include "game/shop/purchases/IapProcessingPanel.h"
#include "game/shop/purchases/IapPurchaseService.h"
#include "game/shop/purchases/PurchaseFulfillment.h"
#include "game/shop/purchases/PurchaseJournal.h"
#include "game/shop/revive/RevivePurchaseService.h"
#include "game/shop/revive/ReviveScreen.h"
#include "game/shop/screen/ShopScreen.h"

namespace KV
{

namespace
{

void InstallPurchases(Builder& builder)
{
    // The journal is savable, so purchases on record can outlast the running game.
    builder.Add<PurchaseJournal>().As<ISavable>();
    builder.Add<PurchaseFulfillment>();
    // The one place in these functions where the store is chosen; another backend would have to
    // offer IIapBackend as well.
    builder.Add<HostkitIapBackend>().With(StorePlatform::Google).As<IIapBackend>();
    builder.Add<IapPurchaseService>().As<IIapPurchaseService, IGameEntryPointLoadable>();
    builder.Add<IapRequirementExecutor>().As<IRequirementExecutor>();
}

// The configs are loaded right here, during installation, so the assets must be available before.
// Their types also stand in RegisterShopTypes; keep the two together when one is added.
void InstallOffers(Builder& builder)
{
    builder.Use(Assets::Current().Load<NoAdsOfferConfig>("Configs/NoAdsOffer"));
    builder.Add<NoAdsOfferDataManager>().As<ISavable>();
    builder.Use(Assets::Current().Load<FreeHardOfferConfig>("Configs/FreeHardOffer"));
    builder.Add<RemoteFreeHardOfferConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<FreeHardOfferDataManager>().As<ISavable>();
    // Has two roles: it is loaded at the game's entry point, and it is a source of alerts for the
    // shop.
    builder.Add<FreeHardOfferService>().As<IGameEntryPointLoadable, IShopAlertSource>();
    builder.Use(Assets::Current().Load<ShopExchangeOffersConfig>("Configs/ShopExchangeOffers"));
    builder.Add<ShopExchangeService>();
    builder.Add<RevivePurchaseService>();
}

} // namespace

// Holds data and interface types only; services belong in the install functions.
void RegisterShopTypes(TypeRegistry& types)
{
    types.Add<ShopConfig>();
    types.Add<ShopExchangeOfferConfig>();
    types.Add<ShopExchangeOffersConfig>();
    types.Add<ShopTabViewModel>();
    types.Add<ShopExchangeItemViewModel>();
    types.Add<ShopHardCurrencyItemViewModel>();
    types.Add<FreeHardOfferViewModel>();
    types.Add<ShopNoAdsOfferViewModel>();
    types.Add<ShopAdFreePassOfferViewModel>();
    types.Add<ShopSectionViewModel>();
    types.Add<ShopHardCurrencySectionViewModel>();
    types.Add<ShopOffersSectionViewModel>();
    types.Add<ShopScreenViewModel>();
    types.Add<ShopScreen>();
    types.Add<NoAdsOffersViewModel>();
    types.Add<NoAdsOffersWindow>();
    types.Add<IapProcessingPanel>();
    types.Add<ReviveScreenViewModel>();
    types.Add<ReviveScreen>();
    types.Add<NoAdsOfferConfig>();
    types.Add<FreeHardOfferConfig>();
}

void InstallShop(Builder& builder)
{
    InstallPurchases(builder);
    InstallOffers(builder);
}

// Kept apart from InstallShop, so that the caller decides where the screens' part goes. ShopConfig
// is loaded here, as the services above don't register it.
void InstallShopScreens(Builder& builder)
{
    builder.Use(Assets::Current().Load<ShopConfig>("Configs/Shop"));
    builder.Add<ShopOffersFactory>();
    builder.Add<ShopViewModelFactory>();
    builder.Add<ShopScreenViewModel>();
    builder.Add<ShopAlertsSystem>().As<IGameEntryPointLoadable>();
    builder.Add<IapProcessingPresentationController>().As<IGameEntryPointLoadable>();
    builder.Add<ShopDebugOptions>();
}

} // namespace KV
