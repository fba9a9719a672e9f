/*
 * Declares the processor that turns a blast's configuration into an impact through the shared
 * executor, with the shooting settings supplying the hit mask.
 */
#pragma once

#include "game/combat/projectiles/endings/DamageExplosionTerminalEffectConfig.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"

namespace KV
{

class ImpactEffectExecutor;
class ShootingConfig;

/// Shows the blast, and spends all the damage that the projectile still carries.
class DamageExplosionTerminalEffectProcessor
    : public ProjectileTerminalEffectProcessor<DamageExplosionTerminalEffectConfig>
{
public:
    DamageExplosionTerminalEffectProcessor(ImpactEffectExecutor& impacts, const ShootingConfig& shooting)
        : impacts(impacts), shooting(shooting)
    {}

protected:
    void PreloadTyped(const DamageExplosionTerminalEffectConfig& config) override;
    ProjectileTerminalResult ProcessTyped(const DamageExplosionTerminalEffectConfig& config,
                                          const ProjectileTerminalContext& context) override;

private:
    // Both are borrowed from the constructor's caller and must outlive this processor, which reads
    // them at every blast.
    ImpactEffectExecutor& impacts;
    const ShootingConfig& shooting;
};

} // namespace KV
