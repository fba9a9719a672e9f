/*
 * Describes the ice that a projectile leaves and connects it to the projectile's ending. The
 * config holds the numbers and the visual; the processor loads that visual ahead and later applies
 * the config to those it finds.
 */
#pragma once

#include "game/combat/hazards/BattleEffectTargetQuery.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"

namespace KV
{

class BattleEffectsSystem;

/// Ice holds whoever stands near.
class FreezeTerminalEffectConfig : public BaseProjectileTerminalEffectConfig
{
public:
    bool HasSplash = true; // off: only whom it hits directly
    float Radius = 3;
    int DurationTurns = 3;       // until the ice has melted by itself
    float InitialStrength = 100; // of the ice
    float BreakPerFuelSecond = 35;
    ResourceReference<SceneObject> VisualResource; // on each vehicle

    void Check(ProjectileCheck& check) const override;

private:
    // Reflection sees just the members named here, so a new field has to be added to this list as
    // well.
    BOOST_DESCRIBE_CLASS(FreezeTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (HasSplash, Radius, DurationTurns, InitialStrength, BreakPerFuelSecond, VisualResource), (),
                         ())
};

class FreezeTerminalEffectProcessor : public ProjectileTerminalEffectProcessor<FreezeTerminalEffectConfig>
{
public:
    FreezeTerminalEffectProcessor(const BattleEffectsSystem& battleEffects, const ShootingConfig& shooting)
        : battleEffects(battleEffects), targets(shooting)
    {}

protected:
    void PreloadTyped(const FreezeTerminalEffectConfig& config) override { config.VisualResource.Load(); }

    ProjectileTerminalResult ProcessTyped(const FreezeTerminalEffectConfig& config,
                                          const ProjectileTerminalContext& context) override;

private:
    // Asked for the current turn when ice is applied. It is held by reference and has to outlive
    // the processor.
    const BattleEffectsSystem& battleEffects;
    BattleEffectTargetQuery targets;
};

} // namespace KV
