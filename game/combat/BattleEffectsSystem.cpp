/*
 * Empties the system on disposal: Clear runs while the participants are still listed.
 */
#include "game/combat/BattleEffectsSystem.h"

namespace KV::Skarnhold
{

void BattleEffectsSystem::Dispose()
{
    Clear();
    participants.clear();
}

} // namespace KV::Skarnhold
