/*
 * Checks at each physics step whether a living vehicle is still within the level, and if not deals
 * it damage equal to its remaining health.
 */
#pragma once

#include "engine/inject/Roles.h"
#include "engine/physics/RigidBody.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/level/LevelBounds.h"

namespace KV
{

/// Ends a vehicle that leaves the level.
class VehicleLevelBoundsSystem : public Living, public IFixedTickable
{
public:
    VehicleLevelBoundsSystem(const RigidBody& body, const LevelBounds& levelBounds, const EntityHealth& entityHealth,
                             EntityDamageSystem& entityDamageSystem)
        : body(body), levelBounds(levelBounds), entityHealth(entityHealth), entityDamageSystem(entityDamageSystem)
    {}

    void FixedTick() override
    {
        // The test for life keeps a wreck outside from being hit again at every step. With 37
        // health left, the damage is 37.
        if (entityHealth.IsAlive().Value() && !levelBounds.Contains(body.Position()))
            entityDamageSystem.ApplyDamage(entityHealth.CurrentHealth().Value(), {.Cause = DeathCause::LevelBounds});
    }

private:
    // Held by reference, so all four must outlive this system.
    const RigidBody& body;
    const LevelBounds& levelBounds;
    const EntityHealth& entityHealth;
    EntityDamageSystem& entityDamageSystem;
};

} // namespace KV
