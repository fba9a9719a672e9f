#pragma once

#include "game/meta/progress/PlayerProgressionDataManager.h"

namespace KV
{

class InventoryStorage;
class PersistenceManager;

/// Pays what gained levels bring, once the player has been congratulated on them.
class PlayerLevelUpService
{
public:
    PlayerLevelUpService(PlayerProgressionDataManager& progression, InventoryStorage& inventory,
                         PersistenceManager& persistence)
        : progression(progression), inventory(inventory), persistence(persistence)
    {}

    /// False when no level-up is pending. What the player can't hold is left out.
    bool TryConfirm();

private:
    PlayerProgressionDataManager& progression;
    InventoryStorage& inventory;
    PersistenceManager& persistence;
};

} // namespace KV
