#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/shop/offers/NoAdsOffersWindow.h"

namespace KV
{

class AdsDataManager;
class CommandsFactory;
class GameConfig;
class IAdsService;
class IViewFactory;

/// Offers an end to adverts, and ends when the player has answered. While the window is open already, it waits for that
/// one.
class ShowNoAdsOffersWindowCommand : public IAsyncCommand
{
public:
    ShowNoAdsOffersWindowCommand(UIFrame& uiFrame, IViewFactory& views, NoAdsOfferDataManager& offer,
                                 const ShopOffersFactory& offers, const AdsDataManager& ads,
                                 AdFreePassDataManager& pass, IIapPurchaseService& purchases)
        : uiFrame(uiFrame), views(views), offer(offer), offers(offers), ads(ads), pass(pass), purchases(purchases)
    {}

    /// What a purchase is called that comes from here.
    std::shared_ptr<ShowNoAdsOffersWindowCommand> WithPlacement(std::string value);

    std::shared_ptr<ShowNoAdsOffersWindowCommand> WithCancellation(Token value);

    /// Also where there is nothing to offer. It doesn't count as shown then.
    std::shared_ptr<ShowNoAdsOffersWindowCommand> Forced();

    Task<> ExecuteAsync() override;

private:
    Task<> AskAsync(std::shared_ptr<NoAdsOffersViewModel> viewModel);

    UIFrame& uiFrame;
    IViewFactory& views;
    NoAdsOfferDataManager& offer;
    const ShopOffersFactory& offers;
    const AdsDataManager& ads;
    AdFreePassDataManager& pass;
    IIapPurchaseService& purchases;
    std::string placement = "no_ads_offer";
    bool isForced = false;
    Token cancellation = uiFrame.Lifetime();
};

/// Decides whether the offer opens by itself now.
class TryShowNoAdsOfferCommand : public IAsyncCommand
{
public:
    TryShowNoAdsOfferCommand(UIFrame& uiFrame, CommandsFactory& commands, const NoAdsOfferDataManager& offer,
                             IIapPurchaseService& purchases, IAdsService& ads, const GameConfig& config,
                             const RestrictionsProcessor& restrictions)
        : uiFrame(uiFrame), commands(commands), offer(offer), purchases(purchases), ads(ads), config(config),
          restrictions(restrictions)
    {}

    /// Before the very first advert that the player sees without asking. Otherwise it is offered again, some adverts
    /// later.
    std::shared_ptr<TryShowNoAdsOfferCommand> BeforeFirstInterstitial();

    std::shared_ptr<TryShowNoAdsOfferCommand> WithCancellation(Token value);

    Task<> ExecuteAsync() override;

private:
    bool IsDue() const;

    UIFrame& uiFrame;
    CommandsFactory& commands;
    const NoAdsOfferDataManager& offer;
    IIapPurchaseService& purchases;
    IAdsService& ads;
    const GameConfig& config;
    const RestrictionsProcessor& restrictions;
    bool isFirst = false;
    Token cancellation;
};

} // namespace KV
