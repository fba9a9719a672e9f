/*
 * Declares the shapes of four documents and a loader for each. A loader names its document through
 * DataSource, offers the present settings in that shape through GetDefaultConfig, and takes a read
 * document in LoadRemoteData. All four hand their base a dialect from MetaJson, so that
 * acquisition methods and gates can be read. They hold references to the settings providers, which
 * must therefore outlive them.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/meta/MetaProgressionConfigProvider.h"
#include "game/meta/remote/MetaJson.h"
#include "game/meta/rewards/BattleRewardsConfigProvider.h"

namespace KV
{

// The publisher's documents about progress. Each counts as a whole or not at all, and the log says why not. They may
// change figures, prices and ways of acquisition, but nothing by which progress is counted.

struct PlayerProgressionRemoteData
{
    // Plain ints, so a figure left at 0 can't be told from one that was given as 0. LevelRewards
    // is optional, and its absence can be seen.
    int MaxLevel = 0, ExperiencePerLevel = 0;
    std::optional<std::vector<PlayerLevelReward>> LevelRewards;
};
// Generic code sees just the members listed in such a description. A new member has to be added
// here as well.
BOOST_DESCRIBE_STRUCT(PlayerProgressionRemoteData, (), (MaxLevel, ExperiencePerLevel, LevelRewards))

class RemotePlayerProgressionConfigLoader : public RemoteConfigLoader<PlayerProgressionRemoteData>
{
public:
    RemotePlayerProgressionConfigLoader(MetaProgressionConfigProvider& settings,
                                        std::shared_ptr<IapProductsConfig> products)
        : RemoteConfigLoader(MetaJson(std::move(products))), settings(settings)
    {}

    std::string DataSource() const override { return Documents().PlayerProgression; }

protected:
    PlayerProgressionRemoteData GetDefaultConfig() const override;
    void LoadRemoteData(const PlayerProgressionRemoteData& data) override;

private:
    MetaProgressionConfigProvider& settings;
};

struct PlayerMetaRemoteData
{
    // Empty when the document says nothing about rewards, and then the present ones stay.
    std::optional<BattleRewardsSettings> Rewards;
};
BOOST_DESCRIBE_STRUCT(PlayerMetaRemoteData, (), (Rewards))

class RemotePlayerMetaConfigLoader : public RemoteConfigLoader<PlayerMetaRemoteData>
{
public:
    RemotePlayerMetaConfigLoader(BattleRewardsConfigProvider& rewards, std::shared_ptr<IapProductsConfig> products)
        : RemoteConfigLoader(MetaJson(std::move(products))), rewards(rewards)
    {}

    std::string DataSource() const override { return Documents().PlayerMeta; }

protected:
    PlayerMetaRemoteData GetDefaultConfig() const override { return {rewards.Settings()}; }

    void LoadRemoteData(const PlayerMetaRemoteData& data) override
    {
        // The rewards are taken as one piece, not merged with the present ones. ApplySettings does
        // the checking and keeps the old ones if it finds a fault.
        if (data.Rewards) rewards.ApplySettings(*data.Rewards);
    }

private:
    BattleRewardsConfigProvider& rewards;
};

// Changes to one vehicle. Only Id is required by its type. The others are optional, so that an
// entry can name a single figure: with just an Id and a BaseHealth of 120, the other members stay
// empty.
struct VehicleMetaRemoteEntry
{
    std::string Id;
    std::optional<int> BaseHealth, BaseDamage, BaseFuel;
    // A list comes as a whole: there is no way here to name one group and leave the others out of
    // it.
    std::optional<std::vector<VehicleUpgradeGroup>> UpgradeGroups;
    std::optional<ContentAcquisitionConfig> Acquisition;
};
BOOST_DESCRIBE_STRUCT(VehicleMetaRemoteEntry, (), (Id, BaseHealth, BaseDamage, BaseFuel, UpgradeGroups, Acquisition))

struct VehicleMetaRemoteData
{
    // Optional, so that a document without the list differs from one with an empty list.
    // TryLayOver refuses the first and accepts the second.
    std::optional<std::vector<VehicleMetaRemoteEntry>> Entries;
};
BOOST_DESCRIBE_STRUCT(VehicleMetaRemoteData, (), (Entries))

class RemoteVehicleMetaConfigLoader : public RemoteConfigLoader<VehicleMetaRemoteData>
{
public:
    RemoteVehicleMetaConfigLoader(MetaProgressionConfigProvider& settings, std::shared_ptr<IapProductsConfig> products)
        : RemoteConfigLoader(MetaJson(std::move(products))), settings(settings)
    {}

    std::string DataSource() const override { return Documents().VehicleMeta; }

protected:
    VehicleMetaRemoteData GetDefaultConfig() const override;
    void LoadRemoteData(const VehicleMetaRemoteData& data) override;

private:
    MetaProgressionConfigProvider& settings;
};

// The same idea for a projectile, with upgrade steps in place of groups, and a rarity. The order
// of the members matters, because GetDefaultConfig fills them by position.
struct ProjectileMetaRemoteEntry
{
    std::string Id;
    std::optional<int> BaseDamage;
    std::optional<std::vector<ProjectileUpgradeStep>> UpgradeSteps;
    std::optional<ContentAcquisitionConfig> Acquisition;
    std::optional<ProjectileRarity> Rarity;
};
BOOST_DESCRIBE_STRUCT(ProjectileMetaRemoteEntry, (), (Id, BaseDamage, UpgradeSteps, Acquisition, Rarity))

struct ProjectileMetaRemoteData
{
    std::optional<std::vector<ProjectileMetaRemoteEntry>> Entries;
};
BOOST_DESCRIBE_STRUCT(ProjectileMetaRemoteData, (), (Entries))

class RemoteProjectileMetaConfigLoader : public RemoteConfigLoader<ProjectileMetaRemoteData>
{
public:
    RemoteProjectileMetaConfigLoader(MetaProgressionConfigProvider& settings,
                                     std::shared_ptr<IapProductsConfig> products)
        : RemoteConfigLoader(MetaJson(std::move(products))), settings(settings)
    {}

    std::string DataSource() const override { return Documents().ProjectileMeta; }

protected:
    ProjectileMetaRemoteData GetDefaultConfig() const override;
    void LoadRemoteData(const ProjectileMetaRemoteData& data) override;

private:
    MetaProgressionConfigProvider& settings;
};

} // namespace KV
