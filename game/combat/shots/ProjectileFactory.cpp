/*
 * Takes a projectile from its pool, places it and starts its flight, along an aimed arc or as a
 * free body. Both ways run through `Send`, which puts the projectile back when the start throws.
 * Preloading is a separate walk, from projectiles to their endings and on to the projectiles and
 * endings that those name.
 */
#include "game/combat/shots/ProjectileFactory.h"

#include "game/combat/projectiles/ProjectileCheck.h"
#include "game/combat/projectiles/ProjectileController.h"
#include "game/combat/projectiles/endings/ProjectileTerminalEffectDispatcher.h"
#include "game/common/pooling/PoolingSystem.h"

#include <set>

namespace KV
{

namespace
{

/// Goes through all that some kinds of projectiles may bring forth, each once.
class Preloading
{
public:
    explicit Preloading(ProjectileTerminalEffectDispatcher& effects) : effects(effects) {}

    void Take(const std::shared_ptr<ProjectileConfig>& config)
    {
        // Marked as seen before going deeper, so that a cycle ends: a shell whose ending names the
        // same shell comes back here, finds its address in the set and returns.
        if (!config || !seen.insert(config.get()).second) return;
        PoolingSystem::Preload(config->ProjectileResource.Load(), 1);
        PoolingSystem::Preload(config->ShotPrefabResource.Load(), 1);
        if (config->ContactBehavior) config->ContactBehavior->Preload();
        Take(config->TerminalEffect);
    }

private:
    void Take(const std::shared_ptr<BaseProjectileTerminalEffectConfig>& effect)
    {
        if (!effect || !seen.insert(effect.get()).second) return;
        effects.Preload(*effect);
        // An ending without this interface is a leaf of the walk.
        const auto* dependencies = dynamic_cast<const IProjectileTerminalDependencies*>(effect.get());
        if (!dependencies) return;
        for (const auto& config : dependencies->Projectiles())
            Take(config);
        for (const auto& next : dependencies->Effects())
            Take(next);
    }

    ProjectileTerminalEffectDispatcher& effects;
    // Bare addresses of configs and endings alike. They own nothing, so the objects must outlive
    // the walk.
    std::set<const void*> seen;
};

/// Takes a projectile from its pool and lets `launch` send it off. One that doesn't start goes back.
template <class Launch>
std::shared_ptr<ProjectileFlight> Send(const ProjectileConfig& config, const Placing& muzzle, bool showsShot,
                                       const Token& token, Launch launch)
{
    // Checked before anything leaves a pool, so that a launch cancelled earlier shows no flash and
    // has nothing to put back.
    token.ThrowIfCancelled();
    if (showsShot) PoolingSystem::Pool(config.ShotPrefabResource.Load(), muzzle);
    const Ref<ProjectileController> projectile = PoolingSystem::Pool(config.ProjectileResource.Load(), muzzle);
    try
    {
        return launch(*projectile);
    }
    catch (...)
    {
        if (projectile) projectile->PushToPool();
        // The caller must still hear of it: `ShotExecution::Launch` turns the exception into a
        // failed node.
        throw;
    }
}

} // namespace

std::shared_ptr<ProjectileFlight> ProjectileFactory::Create(const ProjectileLaunchContext& launch, bool showsShot,
                                                            const Token& token)
{
    const BallisticTrajectory& spine = launch.Spine;
    // The projectile faces along its first velocity, with its upper side against gravity: a pull
    // of (0, -10, 0) gives (0, 1, 0) as up.
    const Placing muzzle{.Position = spine.Origin,
                         .Rotation = LookRotation(spine.InitialVelocity, -NormalizeOrZero(spine.Gravity))};
    return Send(*launch.ProjectileConfig(), muzzle, showsShot, token,
                [&](ProjectileController& projectile) { return projectile.Launch(launch, services, token); });
}

std::shared_ptr<ProjectileFlight> ProjectileFactory::CreatePhysical(const ProjectileActivationContext& activation,
                                                                    const ProjectilePhysicalStart& start,
                                                                    bool showsShot, const Token& token)
{
    const Placing place{.Position = start.Position, .Rotation = start.Rotation};
    return Send(*activation.ProjectileConfig, place, showsShot, token, [&](ProjectileController& projectile) {
        return projectile.LaunchPhysical(activation, start, services, token);
    });
}

void ProjectileFactory::Preload(std::span<const std::shared_ptr<ProjectileConfig>> configs)
{
    // One walk for all the configs, so that an ending shared by two of them is loaded once.
    Preloading preloading(services.TerminalEffects);
    for (const std::shared_ptr<ProjectileConfig>& config : configs)
    {
        // Entries must not be null, as they are dereferenced here. When one throws, those before
        // it have been preloaded already.
        ValidateProjectile(*config);
        preloading.Take(config);
    }
}

} // namespace KV
