/*
 * Joins the player and the opponents into one list, once, at construction.
 */
#include "game/battle/GameplayRoster.h"

namespace KV
{

GameplayRoster::GameplayRoster(Ref<VehicleScope> player, std::vector<Ref<GameEntityScope>> opponents)
    : player(std::move(player)), opponents(std::move(opponents)), entities{this->player}
{
    // Reads the members, as the parameters have been moved from.
    entities.insert(entities.end(), this->opponents.begin(), this->opponents.end());
}

} // namespace KV
