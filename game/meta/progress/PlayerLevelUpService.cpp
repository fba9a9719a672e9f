/*
 * Shows which cards the pending level-up would bring, and pays it out as resources and cards.
 */
#include "game/meta/progress/PlayerLevelUpService.h"

#include "game/core/inventory/InventoryStorage.h"
#include "game/core/save/SavedChange.h"

namespace KV
{

ProjectileCardsReward PlayerLevelUpService::GetCardsReward(const PlayerLevelUpSnapshot& levels) const
{
    return cards.GetLevelUpReward(levels, vehicles.GetLoadout());
}

bool PlayerLevelUpService::TryConfirm()
{
    // A copy, because the pending level-up is cleared below before its contents are paid.
    const std::optional<PlayerLevelUpSnapshot> gained = progression.PendingLevelUp();
    if (!gained) return false;
    // Stands before the first change and names the three stores that are changed until the return.
    const SavedChange change(persistence, "A level-up was paid, but saving failed: {0}", inventory, progression,
                             cardsData);
    progression.ClearPendingLevelUp();
    inventory.AddWhatFits(gained->Resources, "player_level_reward");
    cards.GrantLevelUp(*gained, vehicles.GetLoadout());
    return true;
}

} // namespace KV
