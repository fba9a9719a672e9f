/*
 * Works out whether a projectile's next step can be bought. The first obstacle decides, in the
 * order ownership, last step, cards, currency, so a player short of both cards and currency is
 * told of the cards.
 */
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"

namespace KV
{

ProjectileUpgradeStatus ProjectileUpgradeEligibility::Evaluate(const PlayerProjectileData& projectile, int comingCards,
                                                               std::span<const ItemValue> coming) const
{
    if (!projectile.IsOwned().Value()) return {ProjectileUpgradeBlock::NotOwned};
    if (projectile.IsMax().Value()) return {ProjectileUpgradeBlock::Maxed};

    // With the card rules off both stay 0, and the card check below can't block.
    int owned = 0, required = 0;
    if (rules.IsEnabled())
    {
        required = rules.GetCardsForStep(projectile.UpgradeStep().Value());
        owned = SaturatingAdd(comingCards, cards.GetStock(projectile.Id()));
    }
    const ItemValue& cost = projectile.StepData().Value()->UpgradeCost;
    // In 64 bits, so that adding up rewards can't overflow an int. A price of 100 with 30 and 80
    // coming leaves -10, which is raised to 0 below.
    std::int64_t need = cost.Value;
    for (const ItemValue& resource : coming)
        if (resource.Item == cost.Item) need -= resource.Value;
    if (owned < required) return {ProjectileUpgradeBlock::MissingCards, owned, required, cost};
    const bool isAffordable = inventory.Has(cost.Item, static_cast<int>(std::max<std::int64_t>(need, 0)));
    return {isAffordable ? ProjectileUpgradeBlock::None : ProjectileUpgradeBlock::InsufficientCurrency, owned, required,
            cost};
}

} // namespace KV
