#pragma once

#include "game/meta/projectiles/PlayerAmmoConfig.h"

namespace KV
{

/// How strong the campaign's opponents are from a level on.
struct OpponentProgressionPoint
{
    int LevelNumber = 0;
    int Health = 0;
    int BasicShotDamage = 0;
    int Rank = 1;                     // of the best vehicle that they may drive
    int ReferenceAmmoUpgradeStep = 0; // at which the damages of projectiles are compared

    static void Mark(Marks<OpponentProgressionPoint>& marks);
};
BOOST_DESCRIBE_STRUCT(OpponentProgressionPoint, (),
                      (LevelNumber, Health, BasicShotDamage, Rank, ReferenceAmmoUpgradeStep))

/// A projectile that opponents may carry from a level on.
struct OpponentProjectileScheduleEntry
{
    std::shared_ptr<PlayerProjectileConfig> Projectile;
    int StartStage = 1;
    float InclusionWeight = 1; // how often it is on board
    float ShotWeight = 1;      // how often it is fired then
};
BOOST_DESCRIBE_STRUCT(OpponentProjectileScheduleEntry, (), (Projectile, StartStage, InclusionWeight, ShotWeight))

class OpponentProgressionConfig : public ConfigAsset
{
public:
    using ConfigAsset::ConfigAsset;

    std::vector<OpponentProgressionPoint> Points;
    std::shared_ptr<PlayerProjectileConfig> BasicProjectile; // the others' damage is measured by it
    std::vector<OpponentProjectileScheduleEntry> ProjectileSchedule;

    /// The first fault, in a sentence, or an empty text.
    std::string GetFault() const;

    /// From the publisher. An InvalidOperationError, and nothing changes, when the campaign couldn't be played with it.
    void ApplyProgression(std::vector<OpponentProgressionPoint> points,
                          std::shared_ptr<PlayerProjectileConfig> basicProjectile,
                          std::vector<OpponentProjectileScheduleEntry> schedule);

private:
    BOOST_DESCRIBE_CLASS(OpponentProgressionConfig, (ConfigAsset), (Points, BasicProjectile, ProjectileSchedule), (),
                         ())
};

/// The same for one level.
struct OpponentProgressionProfile
{
    int LevelNumber = 0, Health = 0, BasicShotDamage = 0, Rank = 0, ReferenceAmmoUpgradeStep = 0;

    bool operator==(const OpponentProgressionProfile&) const = default;
};

class OpponentProgressionProvider
{
public:
    explicit OpponentProgressionProvider(std::shared_ptr<OpponentProgressionConfig> config) : config(std::move(config))
    {}

    /// Between two points health and damage grow evenly; the rank stays that of the lower one. Levels begin with 1.
    OpponentProgressionProfile Resolve(int levelNumber) const;

    const OpponentProgressionConfig& Config() const { return *config; }

private:
    std::shared_ptr<OpponentProgressionConfig> config;
};

} // namespace KV
