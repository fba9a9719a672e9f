#pragma once

#include "game/common/UsingEngine.h"

#include <boost/describe/enum.hpp>

namespace KV
{

/// What one blow took from an entity's health.
struct EntityDamageResult
{
    int RequestedDamage = 0;
    int AppliedDamage = 0;
    int HealthBefore = 0;
    int HealthAfter = 0;

    constexpr bool WasApplied() const { return AppliedDamage > 0; }

    constexpr bool WasKilled() const { return HealthBefore >= 1 && HealthAfter == 0; }

    bool operator==(const EntityDamageResult&) const = default;
};

enum class EntityDamageZoneClass
{
    Normal,
    Weak,
    Protected
};
BOOST_DESCRIBE_ENUM(EntityDamageZoneClass, Normal, Weak, Protected)

/// What a hit tells about the zone that took it.
struct EntityDamageZoneInfo
{
    EntityDamageZoneClass ZoneClass = EntityDamageZoneClass::Normal;

    bool operator==(const EntityDamageZoneInfo&) const = default;
};

enum class VehiclePartType
{
    Hull,
    Turret,
    Tracks,
    Weapon
};
BOOST_DESCRIBE_ENUM(VehiclePartType, Hull, Turret, Tracks, Weapon)

/// What a hit tells about the part that it landed on.
struct VehiclePartHitInfo
{
    VehiclePartType PartType = VehiclePartType::Hull;

    bool operator==(const VehiclePartHitInfo&) const = default;
};

} // namespace KV
