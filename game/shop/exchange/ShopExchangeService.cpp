/*
 * Trades diamonds for coins or components at a rate taken from what a victory pays at the player's
 * current level. TryGetQuote works the figures out anew at each call. Purchase does so once more,
 * compares them with what the player was shown and trades only when they agree. A change of level
 * or of rewards is passed on through Changed, which tells listeners to ask for new quotes.
 */
#include "game/shop/exchange/ShopExchangeService.h"

#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/save/SavedChange.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/rewards/BattleRewardsConfigProvider.h"

#include <algorithm>
#include <limits>

namespace KV
{

namespace
{

// The limits are checked here as well as marked in the config: at least 1 diamond and 1 victory,
// for coins or components and no other item.
bool IsExchange(const ShopExchangeOfferConfig& offer)
{
    return offer.Cost.Item == ItemType::HardCurrency && offer.Cost.Value >= 1 && offer.VictoryRewardCount >= 1 &&
           (offer.RewardType == ItemType::SoftCurrency || offer.RewardType == ItemType::Components);
}

} // namespace

ShopExchangeService::ShopExchangeService(const ShopExchangeOffersConfig& offers, BattleRewardsConfigProvider& rewards,
                                         PlayerProgressionDataManager& progression, InventoryStorage& inventory,
                                         PersistenceManager& persistence)
    : offers(offers), rewards(rewards), progression(progression), inventory(inventory), persistence(persistence),
      levelChanged(progression.Changed.Subscribe([this] { Tell(); })),
      rewardsChanged(rewards.Changed.Subscribe([this] { Tell(); }))
{}

void ShopExchangeService::Tell()
{
    Changed.RaiseEach("Shop exchange presentation failed to refresh: {0}");
}

std::optional<ShopExchangeQuote>
ShopExchangeService::TryGetQuote(const std::shared_ptr<ShopExchangeOfferConfig>& offer) const
{
    // Offers are compared by pointer, so an equal copy of a configured offer gets no quote.
    if (!offer || std::ranges::count(offers.Configs, offer) == 0 || !IsExchange(*offer)) return std::nullopt;
    const std::vector<ItemValue>& victory = rewards.GetRewardForLevel(progression.Level()).Resources;
    const auto pay = std::ranges::find(victory, offer->RewardType, &ItemValue::Item);
    if (pay == victory.end()) return std::nullopt;
    // Multiplied in 64 bits, so that too large a product is seen instead of overflowing: 3
    // victories at 250 bring 750, but 100000 at 30000 make 3000000000, more than an int holds, and
    // there is no quote.
    const std::int64_t amount = std::int64_t(offer->VictoryRewardCount) * pay->Value;
    if (amount < 1 || amount > std::numeric_limits<int>::max()) return std::nullopt;
    return ShopExchangeQuote{offer, offer->Cost, {offer->RewardType, static_cast<int>(amount)}};
}

ShopExchangeResult ShopExchangeService::Purchase(const ShopExchangeQuote& shown, std::string_view source)
{
    using enum ShopExchangeStatus;
    if (!persistence.IsLoaded()) return {Unavailable};
    if (isBusy) return {Busy};
    const std::optional<ShopExchangeQuote> quote = TryGetQuote(shown.Offer);
    if (!quote) return {Unavailable};
    // Offer, cost and reward must all be equal; otherwise nothing is paid and the caller gets the
    // new figures to show.
    if (*quote != shown) return {StaleQuote, quote};
    // The whole reward has to fit before anything is paid: a purse of 2147483000 takes 647 more,
    // but not 648.
    const ItemData* purse = inventory.TryGetItemData(quote->Reward.Item);
    if (!purse || std::int64_t(purse->Quantity.Value()) + quote->Reward.Value > std::numeric_limits<int>::max())
        return {Unavailable, quote};

    isBusy = true;
    const Subscription end([this] { isBusy = false; });
    {
        SavedChange change(persistence, "Shop exchange was applied, but saving failed: {0}", inventory);
        const auto deliver = [&] { inventory.Add(quote->Reward, source); };
        if (!inventory.TryBuy(quote->Cost, source, deliver, [] { return false; }))
        {
            // Nothing was traded, so there is nothing to save.
            change.LeaveUnsaved();
            return {InsufficientResources, quote};
        }
    }
    Tell();
    return {Succeeded, quote};
}

} // namespace KV
