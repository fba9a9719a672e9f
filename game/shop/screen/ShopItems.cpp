/*
 * Runs the tiles of the shop from press to reward. The base class calls the derived BuyAsync,
 * refreshes the tile and plays the flight of what has come, with the purchase command disabled
 * while it plays. Exchange tiles buy at the quote they show, money tiles go through the purchase
 * service, and both refresh when their service reports a change.
 */
#include "game/shop/screen/ShopItems.h"

#include "engine/async/Combine.h"
#include "game/core/inventory/InventoryItemContent.h"
#include "game/core/purchases/IIapPurchaseService.h"

#include <limits>

namespace KV
{

namespace
{

/// 0 when there is nothing to show.
int Total(const std::vector<ItemValue>& items)
{
    // Summed in 64 bits and counting diamonds only. A sum beyond the int range gives 0 instead of
    // a capped number: 2147483647 plus 1 shows nothing.
    std::int64_t total = 0;
    for (const ItemValue& item : items)
        if (item.Item == ItemType::HardCurrency) total += item.Value;
    return total > std::numeric_limits<int>::max() ? 0 : static_cast<int>(total);
}

int DiamondsIn(const IapProductConfig& product)
{
    std::vector<ItemValue> items;
    for (const auto& reward : product.Rewards)
        if (const auto* content = dynamic_cast<const InventoryItemContent*>(reward.get()))
            items.push_back({content->Type, content->Amount});
    return Total(items);
}

} // namespace

void ShopItemViewModel::OnEnabled()
{
    const auto& flight = RewardDropAnimation.Value();
    flight->Enable();
    const auto rest = [this](bool isPlaying) { PurchaseCommand.CanExecute().Set(!isPlaying); };
    WhileEnabled(flight->IsPlaying.Subscribe(rest));
    // Applied once by hand, so the command matches the flight's present state without waiting for
    // its next change.
    rest(flight->IsPlaying.Value());
    WhileEnabled(PurchaseCommand.Subscribe([this] {
        // An unpurchasable tile still takes the press, so that it can tell the player no.
        if (!IsPurchasable.Value()) return Refused.Raise();
        Forget(RunAsync(Activity()), this);
    }));
    Refresh();
}

void ShopItemViewModel::OnDisabled()
{
    RewardDropAnimation.Value()->Disable();
}

/// What has come is on its way to the counter from this very frame on.
Task<> ShopItemViewModel::RunAsync(Token activity)
{
    const int amount = co_await BuyAsync(activity);
    // The tile may have been disabled during the purchase; then it is neither refreshed nor
    // animated.
    if (activity.IsCancelled()) co_return;
    // Comes before the check of the amount, so a purchase that brought nothing also leaves the
    // current price on show.
    Refresh();
    if (amount < 1) co_return;
    RewardDropAnimation.Value()->Prepare(amount);
    co_await RewardDropAnimation.Value()->PlayAsync(activity);
}

// ---- For diamonds

ShopExchangeItemViewModel::ShopExchangeItemViewModel(const ShopExchangeEntry& entry,
                                                     const ItemFlowViewModelFactory& flights,
                                                     ShopExchangeService& exchange)
    : ShopItemViewModel(entry.Art, flights.Create(entry.Offer->RewardType)), Price(entry.Offer->Cost.Value),
      offer(entry.Offer), exchange(exchange)
{}

void ShopExchangeItemViewModel::OnEnabled()
{
    ShopItemViewModel::OnEnabled();
    WhileEnabled(exchange.Changed.Subscribe([this] { Refresh(); }));
}

void ShopExchangeItemViewModel::Refresh()
{
    // Kept for BuyAsync, so that the purchase uses what the player saw. Without a quote the
    // configured price stays visible, with an amount of 0 and no way to buy.
    quote = exchange.TryGetQuote(offer);
    Price.Set(quote ? quote->Cost.Value : offer->Cost.Value);
    Amount.Set(quote ? quote->Reward.Value : 0);
    IsPurchasable.Set(quote.has_value());
}

Task<int> ShopExchangeItemViewModel::BuyAsync(Token)
{
    if (!quote) co_return 0;
    const ShopExchangeResult result = exchange.Purchase(*quote, "shop_exchange");
    // `CurrentQuote` is read only after a success; any other status brings 0 and so no flight.
    co_return result.Status == ShopExchangeStatus::Succeeded ? result.CurrentQuote->Reward.Value : 0;
}

// ---- For money

ShopHardCurrencyItemViewModel::ShopHardCurrencyItemViewModel(const ShopIapEntry& entry,
                                                             const ItemFlowViewModelFactory& flights,
                                                             IIapPurchaseService& purchases)
    : ShopItemViewModel(entry.Art, flights.Create(ItemType::HardCurrency)), product(entry.Product), purchases(purchases)
{
    // Set once from the product's rewards; Refresh changes only the price and the availability.
    Amount.Set(DiamondsIn(*product));
}

void ShopHardCurrencyItemViewModel::OnEnabled()
{
    ShopItemViewModel::OnEnabled();
    WhileEnabled(purchases.Changed.Subscribe([this] { Refresh(); }));
}

void ShopHardCurrencyItemViewModel::Refresh()
{
    const IapProductInfo info = purchases.GetProduct(product);
    Price.Set(info.LocalizedPrice);
    IsPurchasable.Set(info.IsAvailable);
}

Task<int> ShopHardCurrencyItemViewModel::BuyAsync(Token activity)
{
    // The task is held before it is awaited, because the service is asked about this very task
    // below, and a refusal can then be shown without waiting for the result.
    const Task<IapPurchaseResult> purchase = purchases.PurchaseAsync(product, "shop_iap", std::move(activity));
    if (purchases.HasAskedNobody(purchase)) Refused.Raise();
    const IapPurchaseResult result = co_await purchase;
    // Counts what this purchase newly granted, not what the product lists, so the flight matches
    // what arrived.
    co_return result.Result == RequirementResult::Succeeded ? Total(result.NewlyGrantedItems) : 0;
}

} // namespace KV
