#include "game/combat/hazards/BattleEffectsSystem.h"

namespace KV
{

void BattleEffectsSystem::Dispose()
{
    Clear();
    participants.clear();
}

} // namespace KV
