/*
 * Freezes whoever stands near the contact point, and whoever was hit directly, by handing the
 * config and the current turn to each one's VehicleFreezeState.
 */
#include "game/combat/hazards/FreezeTerminalEffect.h"

#include "game/combat/hazards/BattleEffectsSystem.h"
#include "game/combat/hazards/VehicleFreezeState.h"
#include "game/combat/projectiles/ProjectileCheck.h"

namespace KV
{

ProjectileTerminalResult FreezeTerminalEffectProcessor::ProcessTyped(const FreezeTerminalEffectConfig& config,
                                                                     const ProjectileTerminalContext& context)
{
    std::vector<Ref<GameEntityScope>> found;
    if (config.HasSplash) found = targets.FindEntities(context.Contact.Point, config.Radius);
    const Ref<GameEntityScope>& hit = context.DirectHitEntity;
    // A direct hit counts without splash too. If the search has found it already, it isn't added
    // again, or the ice would be applied twice.
    if (hit && !Contains(found, hit)) found.push_back(hit);

    ProjectileTerminalResult result;
    for (const Ref<GameEntityScope>& entity : found)
    {
        // The dead, and whatever has no freeze state, are passed over and not reported as
        // affected.
        auto* ice = IsAlive(entity) ? TryResolve<VehicleFreezeState>(entity) : nullptr;
        if (!ice) continue;
        ice->Apply(config, battleEffects.CurrentTurnId(), entity->Object());
        result.AffectedEntities.push_back(entity);
    }
    return result;
}

void FreezeTerminalEffectConfig::Check(ProjectileCheck& check) const
{
    check.AtLeast("Radius", Radius, 0);
    check.Count("DurationTurns", DurationTurns);
    check.AtLeast("InitialStrength", InitialStrength, 0.01f);
    check.AtLeast("BreakPerFuelSecond", BreakPerFuelSecond, 0);
}

} // namespace KV
