#pragma once

#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"
#include "game/common/RangeValue.h"

namespace KV
{

/// It bursts into others, which fly apart and share its damage evenly.
class SpawnProjectilesTerminalEffectConfig : public BaseProjectileTerminalEffectConfig,
                                             public IProjectileTerminalDependencies
{
public:
    std::shared_ptr<ProjectileConfig> Projectile;
    int Count = 5;
    float SpawnRadius = 0.2f;  // how far from the middle they begin
    RangeValue Speed{5, 10};   // away from the middle
    float InheritVelocity = 1; // the share of its own velocity that they take along
    RangeValue AngularSpeed;   // degrees per second

    /// On the ground they begin this far above it, when it lies no deeper below the burst than the first of these.
    float SurfaceCheckDistance = 1, SurfaceClearance = 0.35f;

    std::vector<std::shared_ptr<ProjectileConfig>> Projectiles() const override { return {Projectile}; }

    std::vector<std::shared_ptr<BaseProjectileTerminalEffectConfig>> Effects() const override { return {}; }

    void Check(ProjectileCheck& check) const override;

private:
    BOOST_DESCRIBE_CLASS(SpawnProjectilesTerminalEffectConfig, (BaseProjectileTerminalEffectConfig),
                         (Projectile, Count, SpawnRadius, Speed, InheritVelocity, AngularSpeed, SurfaceCheckDistance,
                          SurfaceClearance),
                         (), ())
};

class SpawnProjectilesTerminalEffectProcessor
    : public ProjectileTerminalEffectProcessor<SpawnProjectilesTerminalEffectConfig>
{
protected:
    ProjectileTerminalResult ProcessTyped(const SpawnProjectilesTerminalEffectConfig& config,
                                          const ProjectileTerminalContext& context) override;
};

} // namespace KV
