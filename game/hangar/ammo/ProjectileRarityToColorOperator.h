/*
 * Maps a projectile's rarity to a colour for UI bindings.
 */
#pragma once

#include "engine/ui/binding/Operators.h"
#include "game/meta/projectiles/PlayerAmmoConfig.h"

namespace KV
{

class ProjectileRarityToColorOperator : public MapOperator<ProjectileRarity, Color>
{};

} // namespace KV
