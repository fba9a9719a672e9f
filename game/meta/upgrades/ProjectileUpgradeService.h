#pragma once

#include "game/meta/projectiles/PlayerProjectileDataManager.h"
#include "game/meta/upgrades/MetaOperationResult.h"
#include "game/meta/upgrades/ProjectileUpgradeEligibility.h"

namespace KV
{

class PersistenceManager;
class ProjectileCardsService;

/// Buys the next step of a projectile.
class ProjectileUpgradeService
{
public:
    ProjectileUpgradeService(PlayerProjectileDataManager& projectiles, ProjectileUpgradeEligibility& eligibility,
                             ProjectileCardsService& cards, ProjectileCardsDataManager& cardsData,
                             InventoryStorage& inventory, PersistenceManager& persistence)
        : projectiles(projectiles), eligibility(eligibility), cards(cards), cardsData(cardsData), inventory(inventory),
          persistence(persistence)
    {}

    /// Whoever hears of it and wants the next one at once is told that it is busy.
    MetaOperationResult Upgrade(std::string_view projectileId);

private:
    PlayerProjectileDataManager& projectiles;
    ProjectileUpgradeEligibility& eligibility;
    ProjectileCardsService& cards;
    ProjectileCardsDataManager& cardsData;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
    bool isBusy = false;
};

} // namespace KV
