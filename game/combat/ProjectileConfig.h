#pragma once

#include "engine/data/TypeOf.h"
#include "game/common/ConfigAsset.h"

#include <optional>

namespace KV::Skarnhold
{

/// What changes the damage of a whole shot.
struct ProjectileActionModifiersConfig
{
    /// Over the share of health that the shooter lacks, from 0 to 1. It never weakens a shot.
    AnimationCurve BerserkMultiplierByMissingHealth = AnimationCurve::Straight({{0, 1}, {1, 1}});
    float MaxBerserkMultiplier = 1;
    float BloodStakeHealthPercent = 0; // of the present health, paid for each shot
    float BloodStakeDamageMultiplier = 1;
};
BOOST_DESCRIBE_STRUCT(ProjectileActionModifiersConfig, (),
                      (BerserkMultiplierByMissingHealth, MaxBerserkMultiplier, BloodStakeHealthPercent,
                       BloodStakeDamageMultiplier))

/// One kind of projectile.
class ProjectileConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::optional<ProjectileActionModifiersConfig> ActionModifiers = ProjectileActionModifiersConfig();

    BOOST_DESCRIBE_CLASS(ProjectileConfig, (ConfigAsset), (ActionModifiers), (), ())
};

} // namespace KV::Skarnhold
