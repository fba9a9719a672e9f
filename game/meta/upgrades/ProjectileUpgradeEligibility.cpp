#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"

namespace KV
{

ProjectileUpgradeStatus ProjectileUpgradeEligibility::Evaluate(const PlayerProjectileData& projectile,
                                                               std::span<const ItemValue> coming) const
{
    if (!projectile.IsOwned().Value()) return {ProjectileUpgradeBlock::NotOwned};
    if (projectile.IsMax().Value()) return {ProjectileUpgradeBlock::Maxed};

    const ItemValue& cost = projectile.StepData().Value()->UpgradeCost;
    std::int64_t need = cost.Value;
    for (const ItemValue& resource : coming)
        if (resource.Item == cost.Item) need -= resource.Value;
    const bool isAffordable = inventory.Has(cost.Item, static_cast<int>(std::max<std::int64_t>(need, 0)));
    return {isAffordable ? ProjectileUpgradeBlock::None : ProjectileUpgradeBlock::InsufficientCurrency, 0, 0, cost};
}

} // namespace KV
