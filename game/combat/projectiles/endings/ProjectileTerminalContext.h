#pragma once

#include "game/combat/projectiles/IProjectileRuntime.h"

namespace KV
{

/// Where and how a projectile goes off.
struct ProjectileTerminalContext
{
    /// Finds out by itself who was hit.
    ProjectileTerminalContext(ProjectileActivationContext activation, const ProjectileContact& contact,
                              const ProjectileRuntimeSnapshot& flight);

    ProjectileTerminalContext WithDamageAllocation(std::shared_ptr<ProjectileDamageAllocation> allocation) const
    {
        ProjectileTerminalContext copy = *this;
        copy.Activation.DamageAllocation = std::move(allocation);
        return copy;
    }

    ProjectileActivationContext Activation;
    ProjectileContact Contact;
    ProjectileRuntimeSnapshot Flight;
    Ref<GameEntityScope> DirectHitEntity; // none: it has hit nobody
    Vec3 EntityLocalPoint;                // of the contact, in that entity's space
};

/// What an effect has done by the time it answers.
struct ProjectileTerminalResult
{
    std::vector<Ref<GameEntityScope>> AffectedEntities;
    Task<> Completion; // what still goes on: falling cells, a second charge
};

} // namespace KV
