/*
 * Passes harm on to the health and tells listeners of each blow that took some.
 */
#include "game/combat/entities/EntityDamageSystem.h"

namespace KV
{

EntityDamageResult EntityDamageSystem::ApplyDamage(int damage, const DeathContext& deathContext)
{
    const int before = health.CurrentHealth().Value();
    // Stored before the health changes, since listeners of IsAlive read it: with 30 health, 30
    // damage is fatal and 29 isn't.
    if (damage >= 1 && before >= 1 && damage >= before) lastDeathContext = deathContext;
    const EntityDamageResult result = health.ApplyDamage(damage);
    if (result.WasApplied()) DamageApplied.RaiseEach("A listener of damage failed: {0}", result, deathContext);
    return result;
}

} // namespace KV
