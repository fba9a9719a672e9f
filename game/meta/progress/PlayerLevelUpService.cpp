#include "game/meta/progress/PlayerLevelUpService.h"

#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/SavedChange.h"

namespace KV
{

bool PlayerLevelUpService::TryConfirm()
{
    const std::optional<PlayerLevelUpSnapshot> gained = progression.PendingLevelUp();
    if (!gained) return false;
    const SavedChange change(persistence, "A level-up was paid, but saving failed: {0}", inventory, progression);
    progression.ClearPendingLevelUp();
    inventory.AddWhatFits(gained->Resources, "player_level_reward");
    return true;
}

} // namespace KV
