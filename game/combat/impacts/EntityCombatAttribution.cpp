/*
 * Passes damage on to the damage system and announces what was applied, with its place, action and
 * cause. With a batch, the announcements are merged for each entity and published when the batch
 * is destroyed; without one they go out at once.
 */
#include "game/combat/impacts/EntityCombatAttribution.h"

#include "engine/core/Math.h"

namespace KV
{

EntityDamageResult EntityCombatAttribution::ApplyDamage(int damage, const CombatActionContext& context,
                                                        Vec3 worldPosition,
                                                        EntityDamageNotificationBatch* notifications,
                                                        bool isPassThrough)
{
    const EntityDamageResult result = damageSystem.ApplyDamage(damage, DeathContext::FromCombat(context));
    if (!result.WasApplied()) return result;
    const EntityDamageApplication application{result, worldPosition, context.ActionId(), context.Cause(),
                                              isPassThrough};
    if (notifications)
        notifications->Add(*this, application);
    else
        DamageApplied.Publish(application);
    return result;
}

void EntityDamageNotificationBatch::Add(EntityCombatAttribution& target, const EntityDamageApplication& application)
{
    for (auto& [known, merged] : gathered)
    {
        if (known.Get() != &target) continue;
        // After blows of 30 and 20 on 100 health the entry says 50 applied and 100 before; place,
        // action, cause and the rest come from the last blow.
        const EntityDamageResult before = merged.Damage;
        merged = application;
        merged.Damage.RequestedDamage = SaturatingAdd(before.RequestedDamage, application.Damage.RequestedDamage);
        merged.Damage.AppliedDamage = SaturatingAdd(before.AppliedDamage, application.Damage.AppliedDamage);
        merged.Damage.HealthBefore = before.HealthBefore;
        return;
    }
    gathered.emplace_back(target, application);
}

EntityDamageNotificationBatch::~EntityDamageNotificationBatch()
{
    // An entity may have gone since it was hit, and then nothing is published for it.
    for (const auto& [target, application] : gathered)
        if (target) target->DamageApplied.Publish(application);
}

} // namespace KV
