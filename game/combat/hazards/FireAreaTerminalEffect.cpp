/*
 * Hands the fire of a shot that has ended to the fire system, dated with the current turn, and
 * checks the config's numbers.
 */
#include "game/combat/hazards/FireAreaTerminalEffect.h"

#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/FireAreaSystem.h"
#include "game/combat/projectiles/ProjectileCheck.h"

namespace KV
{

ProjectileTerminalResult FireAreaTerminalEffectProcessor::ProcessTyped(const FireAreaTerminalEffectConfig& config,
                                                                       const ProjectileTerminalContext& context)
{
    fires.DeployFire(config, context, battleEffects.CurrentTurnId());
    return {};
}

void FireAreaTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    // With 0.01 as the least, neither time nor reach can be zero.
    check.AtLeast("Duration", Duration, 0.01f);
    check.AtLeast("Radius", Radius, 0.01f);
}

} // namespace KV
