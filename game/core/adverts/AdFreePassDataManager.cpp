/*
 * Moves the end of the pass, and tells listeners once the new value stands.
 */
#include "game/core/adverts/AdFreePassDataManager.h"

namespace KV
{

bool AdFreePassDataManager::CanExtend(TimeSpan duration) const
{
    // Measures the room left before LastTick, since adding first could overflow.
    return duration > TimeSpan(0) && LastTick - GetStart().time_since_epoch() >= duration;
}

bool AdFreePassDataManager::TryExtend(TimeSpan duration)
{
    if (!CanExtend(duration)) return false;
    expiry = GetStart() + duration;
    Notify();
    return true;
}

void AdFreePassDataManager::Reset()
{
    if (expiry == UtcTime()) return;
    expiry = UtcTime();
    Notify();
}

void AdFreePassDataManager::Load(const SaveData& data)
{
    const TimeSpan saved(data.AdFreePass.ExpiresAtUtcTicks);
    // A saved time below zero or past LastTick counts as no pass.
    expiry = UtcTime(saved < TimeSpan(0) || saved > LastTick ? TimeSpan(0) : saved);
    Notify();
}

} // namespace KV
