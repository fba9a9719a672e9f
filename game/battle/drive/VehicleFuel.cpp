/*
 * Burns fuel by the duration of throttle and refills it when the maximum changes.
 */
#include "game/battle/drive/VehicleFuel.h"

namespace KV
{

namespace
{

constexpr std::string_view ListenerFailed = "A listener of a vehicle's fuel failed: {0}";

} // namespace

float VehicleFuel::Consume(float duration)
{
    const float current = currentFuel.Value();
    if (duration <= 0 || current <= 0) return 0;
    // With 0.01 left, a step of 0.02 burns and returns 0.01, so fuel never falls below zero.
    const float consumed = std::min(duration, current);
    currentFuel.SetEach(ListenerFailed, current - consumed);
    return consumed;
}

void VehicleFuel::ApplyPreBattleMaxFuel(float value)
{
    value = std::max(0.f, value);
    if (value == maxFuel.Value()) return;
    maxFuel.SetEach(ListenerFailed, value);
    currentFuel.SetEach(ListenerFailed, value);
}

} // namespace KV
