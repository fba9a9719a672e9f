#pragma once

#include "engine/data/LocalizedString.h"
#include "game/combat/projectiles/ProjectileConfig.h"
#include "game/core/inventory/ItemValue.h"
#include "game/meta/acquisition/ContentAcquisitionConfig.h"

namespace KV
{

enum class ProjectileRarity
{
    Common,
    Rare,
    Epic
};
BOOST_DESCRIBE_ENUM(ProjectileRarity, Common, Rare, Epic)

struct ProjectileUpgradeStep
{
    ItemValue Cost;
    int Damage = 0; // more than before

    bool operator==(const ProjectileUpgradeStep&) const = default;

    static void Mark(Marks<ProjectileUpgradeStep>& marks) { marks.Row(); }
};
BOOST_DESCRIBE_STRUCT(ProjectileUpgradeStep, (), (Cost, Damage))

/// The figures of one of the player's projectiles. They never change: the publisher's documents replace all of them.
struct ProjectileProgressionSettings
{
    int BaseDamage = 0;
    ContentAcquisitionConfig Acquisition;
    ProjectileRarity Rarity = ProjectileRarity::Common;
    std::vector<ProjectileUpgradeStep> UpgradeSteps;

    int MaxStep() const { return static_cast<int>(UpgradeSteps.size()); }

    /// After so many steps.
    int GetDamage(int step) const;

    /// Why the game can't be played with them, or an empty text.
    std::string GetFault() const;
};
BOOST_DESCRIBE_STRUCT(ProjectileProgressionSettings, (), (BaseDamage, Acquisition, Rarity, UpgradeSteps))

/// A kind of projectile as the player collects and improves it.
class PlayerProjectileConfig : public ConfigAsset, public ProjectileProgressionSettings
{
public:
    using ConfigAsset::ConfigAsset;

    std::shared_ptr<ProjectileConfig> SharedConfig; // as it fights
    LocalizedString DisplayName;
    LocalizedString Description;

    std::string GetFault() const;

private:
    BOOST_DESCRIBE_CLASS(PlayerProjectileConfig, (ConfigAsset, ProjectileProgressionSettings),
                         (SharedConfig, DisplayName, Description), (), ())
};

/// All kinds that a player can have, in the order in which they are shown.
class PlayerAmmoConfig : public ConfigsAsset<PlayerProjectileConfig>
{
public:
    int MinimumCatalogSize = 12; // places shown at least; the rest is empty

    static void Mark(Marks<PlayerAmmoConfig>& marks) { marks[&PlayerAmmoConfig::MinimumCatalogSize].AtLeast(0); }

private:
    BOOST_DESCRIBE_CLASS(PlayerAmmoConfig, (ConfigsAsset<PlayerProjectileConfig>), (MinimumCatalogSize), (), ())
};

} // namespace KV
