/*
 * Buys one projectile step as a single purchase that takes the currency, spends the cards and
 * raises the step. Eligibility is asked first and sorts out missing ownership, the last step and
 * missing cards. A shortage of currency is left for TryBuy to refuse, and only then is the opened
 * change left unsaved.
 */
#include "game/meta/upgrades/ProjectileUpgradeService.h"

#include "game/core/save/SavedChange.h"
#include "game/meta/cards/ProjectileCardsService.h"

namespace KV
{

MetaOperationResult ProjectileUpgradeService::Upgrade(std::string_view projectileId)
{
    if (isBusy) return MetaOperationResult::Busy;
    const PlayerProjectileData* projectile = projectiles.TryGet(projectileId);
    if (!projectile) return MetaOperationResult::NotOwned;
    const ProjectileUpgradeStatus status = eligibility.Evaluate(*projectile);
    if (status.Block == ProjectileUpgradeBlock::NotOwned) return MetaOperationResult::NotOwned;
    if (status.Block == ProjectileUpgradeBlock::Maxed) return MetaOperationResult::Maxed;

    if (status.Block == ProjectileUpgradeBlock::MissingCards)
    {
        cards.ReportMissing(*projectile, status);
        return MetaOperationResult::MissingCards;
    }

    isBusy = true;
    // Declared before the change and so destroyed after it: the service still counts as busy while
    // the change is being closed.
    const Subscription ending([this] { isBusy = false; });
    SavedChange change(persistence, "A projectile was improved, but saving failed: {0}", inventory, projectiles,
                       cardsData);
    // Remembered from before the purchase, since the projectile itself moves on. From step 2 the
    // cards are spent for step 3, and the last callback sees the upgrade as done once the step is
    // no longer 2.
    const int step = projectile->UpgradeStep().Value();
    const bool isPaid = inventory.TryBuy(
        status.Cost, "projectile_upgrade",
        [&] {
            cards.SpendForUpgrade(projectileId, status.CardsRequired, step + 1);
            projectiles.ApplyUpgrade(projectileId);
        },
        [&] { return projectile->UpgradeStep().Value() != step; });
    if (isPaid) return MetaOperationResult::Succeeded;
    change.LeaveUnsaved();
    return MetaOperationResult::InsufficientResources;
}

} // namespace KV
