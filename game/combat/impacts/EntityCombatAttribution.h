#pragma once

#include "engine/core/Vector.h"
#include "game/combat/entities/EntityDamageSystem.h"
#include "game/combat/ledger/CombatOutcomes.h"

#include <vector>

namespace KV
{

class EntityDamageNotificationBatch;

/// Damage that an entity took, as the battle shows it.
struct EntityDamageApplication
{
    EntityDamageResult Damage;
    Vec3 WorldPosition;
    CombatActionId ActionId;
    CombatCause Cause;
    bool IsPassThrough = false; // by a projectile that flew on
};

/// Harms an entity, and tells in whose name.
class EntityCombatAttribution : public Living
{
public:
    explicit EntityCombatAttribution(EntityDamageSystem& damageSystem) : damageSystem(damageSystem) {}

    /// `DamageApplied` comes at once, or when `notifications` ends.
    EntityDamageResult ApplyDamage(int damage, const CombatActionContext& context, Vec3 worldPosition,
                                   EntityDamageNotificationBatch* notifications = nullptr, bool isPassThrough = false);

    CombatEvent<EntityDamageApplication> DamageApplied;

private:
    EntityDamageSystem& damageSystem;
};

/// Gathers several blows into one number for each entity, told when it goes, in the order in which they were first hit.
class EntityDamageNotificationBatch
{
public:
    EntityDamageNotificationBatch() = default;
    EntityDamageNotificationBatch(const EntityDamageNotificationBatch&) = delete;
    EntityDamageNotificationBatch& operator=(const EntityDamageNotificationBatch&) = delete;
    ~EntityDamageNotificationBatch();

    void Add(EntityCombatAttribution& target, const EntityDamageApplication& application);

private:
    std::vector<std::pair<Ref<EntityCombatAttribution>, EntityDamageApplication>> gathered;
};

} // namespace KV
