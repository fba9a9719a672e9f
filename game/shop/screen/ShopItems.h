#pragma once

#include "game/hud/items/ItemFlowAnimationViewModel.h"
#include "game/shop/exchange/ShopExchangeService.h"
#include "game/shop/screen/ShopConfig.h"

namespace KV
{

class IIapPurchaseService;

/// A tile on a shelf: so much of a currency, and what it costs. The next pack is sold once the last one has landed: a
/// thumb often taps twice.
class ShopItemViewModel : public ViewModel
{
public:
    Observable<std::shared_ptr<Sprite>> Art;
    Observable<int> Amount{0};
    Observable<bool> IsPurchasable{true}; // otherwise the price is grey
    Command<> PurchaseCommand;
    ObservableEvent<> Refused; // by what the player sees: it can't be bought now
    Observable<std::shared_ptr<ItemFlowAnimationViewModel>> RewardDropAnimation;

protected:
    ShopItemViewModel(std::shared_ptr<Sprite> art, std::shared_ptr<ItemFlowAnimationViewModel> flight)
        : Art(std::move(art)), RewardDropAnimation(std::move(flight))
    {}

    void OnEnabled() override;
    void OnDisabled() override;

    virtual void Refresh() = 0;

    /// How much has come.
    virtual Task<int> BuyAsync(Token activity) = 0;

private:
    Task<> RunAsync(Token activity);

    BOOST_DESCRIBE_CLASS(ShopItemViewModel, (ViewModel),
                         (Art, Amount, IsPurchasable, PurchaseCommand, Refused, RewardDropAnimation), (), ())
};

/// Coins for diamonds. A price or amount that has changed since the player saw it is shown first.
class ShopExchangeItemViewModel : public ShopItemViewModel
{
public:
    ShopExchangeItemViewModel(const ShopExchangeEntry& entry, const ItemFlowViewModelFactory& flights,
                              ShopExchangeService& exchange);

    Observable<int> Price{0}; // diamonds

protected:
    void OnEnabled() override;
    void Refresh() override;
    Task<int> BuyAsync(Token activity) override;

private:
    std::shared_ptr<ShopExchangeOfferConfig> offer;
    ShopExchangeService& exchange;
    std::optional<ShopExchangeQuote> quote; // as shown

    BOOST_DESCRIBE_CLASS(ShopExchangeItemViewModel, (ShopItemViewModel), (Price), (), ())
};

/// Diamonds for money.
class ShopHardCurrencyItemViewModel : public ShopItemViewModel
{
public:
    ShopHardCurrencyItemViewModel(const ShopIapEntry& entry, const ItemFlowViewModelFactory& flights,
                                  IIapPurchaseService& purchases);

    Observable<std::string> Price; // as the store writes it

protected:
    void OnEnabled() override;
    void Refresh() override;
    Task<int> BuyAsync(Token activity) override;

private:
    std::shared_ptr<IapProductConfig> product;
    IIapPurchaseService& purchases;

    BOOST_DESCRIBE_CLASS(ShopHardCurrencyItemViewModel, (ShopItemViewModel), (Price), (), ())
};

} // namespace KV
