/*
 * Swaps in new battle pay only if it passes its own fault check, and then raises Changed.
 */
#include "game/meta/rewards/BattleRewardsConfigProvider.h"

#include "engine/core/Log.h"

namespace KV
{

void BattleRewardsConfigProvider::ApplySettings(BattleRewardsSettings next)
{
    if (const std::string fault = next.GetFault(); !fault.empty())
    {
        Log::Error("Battle rewards: " + fault);
        return;
    }
    settings = std::move(next);
    Changed.Raise();
}

} // namespace KV
