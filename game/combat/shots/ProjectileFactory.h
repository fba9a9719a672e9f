#pragma once

#include "engine/async/Cancellation.h"
#include "game/combat/projectiles/flight/ProjectileFlight.h"

#include <span>

namespace KV
{

/// The one place where projectiles begin: it takes them from their pools and sends them on their way.
class ProjectileFactory : public Living
{
public:
    explicit ProjectileFactory(const ProjectileServices& services) : services(services) {}

    /// Along the aimed arc. `showsShot` adds the flash at the muzzle.
    std::shared_ptr<ProjectileFlight> Create(const ProjectileLaunchContext& launch, bool showsShot, const Token& token);

    /// As a body in free motion.
    std::shared_ptr<ProjectileFlight> CreatePhysical(const ProjectileActivationContext& activation,
                                                     const ProjectilePhysicalStart& start, bool showsShot,
                                                     const Token& token);

    /// Checks these kinds, and makes the first instance of all that they may bring forth. Throws at the first one that
    /// can't work.
    void Preload(std::span<const std::shared_ptr<ProjectileConfig>> configs);

private:
    const ProjectileServices& services;
};

} // namespace KV
