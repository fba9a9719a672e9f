#pragma once

#include "game/meta/cards/ProjectileCardsService.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"
#include "game/meta/vehicles/PlayerVehicleDataManager.h"

namespace KV
{

class InventoryStorage;
class PersistenceManager;

/// Pays what gained levels bring, once the player has been congratulated on them.
class PlayerLevelUpService
{
public:
    PlayerLevelUpService(PlayerProgressionDataManager& progression, ProjectileCardsService& cards,
                         ProjectileCardsDataManager& cardsData, const PlayerVehicleDataManager& vehicles,
                         InventoryStorage& inventory, PersistenceManager& persistence)
        : progression(progression), cards(cards), cardsData(cardsData), vehicles(vehicles), inventory(inventory),
          persistence(persistence)
    {}

    /// The cards that confirming it would bring, for the projectiles in use.
    ProjectileCardsReward GetCardsReward(const PlayerLevelUpSnapshot& levels) const;

    /// False when no level-up is pending. What the player can't hold is left out.
    bool TryConfirm();

private:
    PlayerProgressionDataManager& progression;
    ProjectileCardsService& cards;
    ProjectileCardsDataManager& cardsData;
    const PlayerVehicleDataManager& vehicles;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
};

} // namespace KV
