#include "game/battle/drive/VehicleFuel.h"

namespace KV::Skarnhold
{

float VehicleFuel::Consume(float duration)
{
    const float current = currentFuel.Value();
    if (duration <= 0 || current <= 0) return 0;
    const float consumed = std::min(duration, current);
    currentFuel.Set(current - consumed);
    return consumed;
}

void VehicleFuel::ApplyPreBattleMaxFuel(float value)
{
    value = std::max(0.f, value);
    if (value == maxFuel.Value()) return;
    maxFuel.Set(value);
    currentFuel.Set(value);
}

} // namespace KV::Skarnhold
