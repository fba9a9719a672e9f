#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/combat/entities/EntityDamageZoneConfig.h"

namespace Engine
{
class Collider;
}

namespace KV
{

/// A piece of an entity's body with colliders of its own, such as a track or a plate of armour. It may fall off: with a
/// VoxelsAttachment beside it, when the cells behind it are gone.
class EntityDamageZone : public Component
{
public:
    EntityDamageZoneInfo Info() const { return {config ? config->ZoneClass : EntityDamageZoneClass::Normal}; }

    float HealthDamageMultiplier() const { return config ? config->HealthDamageMultiplier : 1; }

    EntityVoxelDamageParameters EvaluateVoxelDamage(float damagePercent) const;

    HapticPreset DamageHaptic() const { return config ? config->DamageHaptic : HapticPreset::None; }

    /// Lets it be heard that the zone was hit.
    void NotifyDamage();

    /// Null when projectiles can't pierce it.
    const EntityDamageZonePassThroughConfig* TryGetPassThrough() const;

    /// Those on the zone's own object.
    const std::vector<Ref<Collider>>& Colliders();

    bool IsDetached() const { return isDetached; }

    /// What it was fixed to is gone.
    void Detach();

    /// Says which zone has come off.
    Event<Ref<EntityDamageZone>> Detached;

    /// It is back in its place.
    void Recover() { isDetached = false; }

    void OnCreated() override;

private:
    std::shared_ptr<EntityDamageZoneConfig> config;
    std::vector<Ref<Collider>> colliders;
    bool isDetached = false;
    Subscription fastening; // to a VoxelsAttachment beside it

    BOOST_DESCRIBE_CLASS(EntityDamageZone, (Component), (), (), (config))
};

} // namespace KV
