#pragma once

#include "engine/async/Cancellation.h"
#include "game/combat/projectiles/ProjectileLaunchContext.h"
#include "game/combat/shots/ShotExecution.h"

namespace KV
{

class ProjectileFactory;
struct ProjectilePhysicalStart;

/// Sends off what a shot's projectiles bring forth. The shot lasts until that has ended, too. One for each shot.
class ProjectileDescendantSpawner
{
public:
    ProjectileDescendantSpawner(ProjectileFactory& factory, std::shared_ptr<ShotExecution> shot, Token token);

    /// Launches a child of a projectile that hasn't ended: on the same account, with its own share of the damage.
    void LaunchPhysical(const ProjectileActivationContext& parent, const std::shared_ptr<ProjectileConfig>& config,
                        const ProjectilePhysicalStart& start, std::shared_ptr<ProjectileDamageAllocation> allocation,
                        bool showsShot);

    /// Something else that the projectile has left behind. No camera waits for it.
    void ObserveDeployment(const ProjectileActivationContext& parent, Task<> deployment);

private:
    ProjectileFactory& factory;
    const std::shared_ptr<ShotExecution> shot;
    const Token token;
};

} // namespace KV
