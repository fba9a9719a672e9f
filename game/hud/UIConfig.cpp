/*
 * Rounds a vehicle list up to full rows: 7 vehicles in 3 columns take 9 places.
 */
#include "game/hud/UIConfig.h"

namespace KV
{

int UIConfig::GetTankListSize(int tanks) const
{
    const int columns = TankListColumns < 2 ? 1 : TankListColumns;
    return columns * ((tanks + columns - 1) / columns);
}

} // namespace KV
