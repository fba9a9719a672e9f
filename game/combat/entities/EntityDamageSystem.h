#pragma once

#include "game/combat/entities/DeathContext.h"
#include "game/combat/entities/EntityHealth.h"

namespace KV
{

/// The one way in which harm reaches an entity.
class EntityDamageSystem : public Living
{
public:
    explicit EntityDamageSystem(EntityHealth& health) : health(health) {}

    /// Amounts below 1 change nothing.
    EntityDamageResult ApplyDamage(int damage, const DeathContext& deathContext);

    /// Of the blow that killed; set before IsAlive turns false, and kept until the next death.
    const DeathContext& LastDeathContext() const { return lastDeathContext; }

    /// Each blow that took health.
    Event<EntityDamageResult, DeathContext> DamageApplied;

private:
    EntityHealth& health;
    DeathContext lastDeathContext;
};

} // namespace KV
