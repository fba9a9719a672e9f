/*
 * Makes exchanges, revives and claims of gifts at random, and books what they should move in the
 * inventory. Gifts are counted in the save, so Judge finds them by comparing the snapshots. The
 * other two note their amounts in `paying` before they call the service, and empty it afterwards,
 * so the save has to come during that call.
 */
#include "engine/async/Combine.h"
#include "game/rehearsal/career/CareerSubject.h"
#include "game/shop/exchange/ShopExchangeService.h"
#include "game/shop/gifts/FreeHardOfferService.h"
#include "game/shop/revive/RevivePurchaseService.h"

namespace KV
{

namespace
{

class Shop : public CareerSubject
{
public:
    std::string Act(CareerGame& game, Random& random) override
    {
        const float drawn = random.Value();
        if (drawn < 0.3f) return Exchange(game, random);
        if (drawn < 0.5f) return Revive(game);
        const bool isRewarded = drawn < 0.8f;
        Forget(game.Get<FreeHardOfferService>().ClaimAsync(isRewarded, {}));
        return isRewarded ? "a gift for an advert" : "a gift";
    }

    void Judge(const CareerGame&, const SaveData& before, const SaveData& after, CareerBooks& books,
               std::vector<std::string>& faults) const override
    {
        const auto gifts = [](const SaveData& data) {
            return data.FreeHardOffer.FreeClaimsUsed + data.FreeHardOffer.RewardedClaimsUsed;
        };
        books[ItemType::HardCurrency] += 5 * (gifts(after) - gifts(before));
        // std::exchange leaves an empty list behind, so a second save within the same purchase
        // doesn't book it twice.
        for (const ItemValue& change : std::exchange(paying, {}))
            books[change.Item] += change.Value;
        if (after.FreeHardOffer.FreeClaimsUsed > 1 || after.FreeHardOffer.RewardedClaimsUsed > 2)
            faults.push_back("There were more gifts than a day has.");
    }

private:
    /// Perhaps with figures of an earlier level.
    std::string Exchange(CareerGame& game, Random& random)
    {
        auto& exchange = game.Get<ShopExchangeService>();
        const auto quote = exchange.TryGetQuote(OneOf(random, game.Get<ShopExchangeOffersConfig>().Configs));
        // Once something has been shown, a new quote replaces it in about 7 of 10 cases; otherwise
        // the purchase is tried with the old figures.
        if (quote && (!shown || random.Value() < 0.7f)) shown = quote;
        paying = {{shown->Cost.Item, -shown->Cost.Value}, shown->Reward};
        const ShopExchangeResult result = exchange.Purchase(*shown, "career");
        // Needed after a refusal above all: the next save would otherwise be asked for amounts
        // that nobody paid.
        paying.clear();
        return "exchange: " + EnumName(result.Status);
    }

    std::string Revive(CareerGame& game)
    {
        auto& payment = game.Get<RevivePurchaseService>();
        paying = {{payment.Cost().Item, -payment.Cost().Value}};
        const bool isPaid = payment.TryPurchase();
        paying.clear();
        return isPaid ? "revive" : "no diamonds for a revive";
    }

    std::optional<ShopExchangeQuote> shown;
    mutable std::vector<ItemValue> paying; // what the save that comes now must have booked
};

} // namespace

std::unique_ptr<CareerSubject> ShopOfCareer()
{
    return std::make_unique<Shop>();
}

} // namespace KV
