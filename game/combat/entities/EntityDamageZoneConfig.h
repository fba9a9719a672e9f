#pragma once

#include "engine/audio/Haptics.h"
#include "engine/audio/SoundEvent.h"
#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Template.h"
#include "game/combat/ledger/EntityHit.h"
#include "game/common/pooling/PoolableParticles.h"

#include <limits>

namespace KV
{

/// The largest crater that a hit on an entity's voxels may leave, in metres.
struct EntityVoxelDamageParameters
{
    float RadiusMax = std::numeric_limits<float>::max();
    float PenetrationDepthMax = std::numeric_limits<float>::max();

    float CalculateRadius(float baseRadius) const { return std::min(baseRadius, RadiusMax); }

    float CalculatePenetrationDepth(float baseDepth) const { return std::min(baseDepth, PenetrationDepthMax); }
};

/// How projectiles pierce a zone: they leave some of their damage and fly on.
struct EntityDamageZonePassThroughConfig
{
    bool Enabled = false;
    float DamageShare = 0.2f; // of what the projectile still holds
    float VoxelRadius = 0.5f;
    Template<PoolableParticles> ContactEffect;

    static void Mark(Marks<EntityDamageZonePassThroughConfig>& marks);
    BOOST_DESCRIBE_CLASS(EntityDamageZonePassThroughConfig, (), (Enabled, DamageShare, VoxelRadius, ContactEffect), (),
                         ())
};

/// One kind of damage zone, such as tracks or armour.
class EntityDamageZoneConfig : public Asset
{
public:
    using Asset::Asset;

    EntityDamageZoneClass ZoneClass = EntityDamageZoneClass::Normal;
    float HealthDamageMultiplier = 1;

    /// Both over the damage in percent of the entity's maximum health. Smaller craters stay as they are.
    AnimationCurve VoxelDamageRadiusMax = AnimationCurve::Straight({{0, 2}, {100, 2}});
    AnimationCurve VoxelDamagePenetrationDepthMax = AnimationCurve::Straight({{0, 1}, {100, 1}});

    std::shared_ptr<SoundEvent> DamageSound;
    HapticPreset DamageHaptic = HapticPreset::None; // the stronger the armour, the lighter

    Color EditorColor{1, 1, 1, 1}; // in authoring views only
    EntityDamageZonePassThroughConfig PassThrough;

    EntityVoxelDamageParameters EvaluateVoxelDamage(float damagePercent) const;

    static void Mark(Marks<EntityDamageZoneConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(EntityDamageZoneConfig, (Asset),
                         (ZoneClass, HealthDamageMultiplier, VoxelDamageRadiusMax, VoxelDamagePenetrationDepthMax,
                          DamageSound, DamageHaptic, EditorColor, PassThrough),
                         (), ())
};

} // namespace KV
