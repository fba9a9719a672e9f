/*
 * Describes the remote document for the levels progression and declares its loader. Optional
 * members keep "left out" apart from "empty" or "zero", and the loader treats these cases
 * differently. The describe macros list the members for reflection, so a new member must be added
 * there as well.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/levels/LevelsProgressionConfig.h"
#include "game/levels/RemoteConfig.h"

namespace KV
{

/// Levels go by their ids, pools by their keys in Configs/Remote.
struct RemoteLevelSetup
{
    // Compared with the ids in the catalog; an unknown one makes the load fail.
    std::string LevelId;
    bool OverrideWindSettings = false;
    float WindyLevelProbability = 0;
    KV::WindWeathers WindWeathers;
    // Null makes the load fail, while an empty list gives a setup without pools.
    std::optional<std::vector<std::string>> OpponentPoolKeys;
};
BOOST_DESCRIBE_STRUCT(RemoteLevelSetup, (),
                      (LevelId, OverrideWindSettings, WindyLevelProbability, WindWeathers, OpponentPoolKeys))

struct RemoteNumberedLevelSetup
{
    int LevelNumber = 0;
    // Without a value the load fails with the path of the entry.
    std::optional<RemoteLevelSetup> Setup;
};
BOOST_DESCRIBE_STRUCT(RemoteNumberedLevelSetup, (), (LevelNumber, Setup))

struct RemoteWeightedRandomLevelSetup
{
    std::string StableId;
    float Weight = 0;
    // Negative values count as 0.
    int MinLevelNumber = 0;
    std::optional<RemoteLevelSetup> Setup;
};
BOOST_DESCRIBE_STRUCT(RemoteWeightedRandomLevelSetup, (), (StableId, Weight, MinLevelNumber, Setup))

/// A list replaces the whole list, also an empty one.
struct RemoteLevelsProgressionConfigData
{
    // Without a value the present seed stays.
    std::optional<int> Seed;
    // Null keeps the present list.
    std::optional<std::vector<RemoteNumberedLevelSetup>> NumberedLevels;
    std::optional<std::vector<RemoteWeightedRandomLevelSetup>> RandomLevels;
};
BOOST_DESCRIBE_STRUCT(RemoteLevelsProgressionConfigData, (), (Seed, NumberedLevels, RandomLevels))

/// Changes from afar which levels players meet: all that the document says, or nothing.
class RemoteLevelsProgressionConfigLoader : public RemoteConfigLoader<RemoteLevelsProgressionConfigData>
{
public:
    RemoteLevelsProgressionConfigLoader(LevelsProgressionConfig& config, const LevelsConfig& catalog,
                                        const RemoteConfig& registry)
        : RemoteConfigLoader(Json::Strict), config(config), catalog(catalog), registry(registry)
    {}

    std::string DataSource() const override { return Documents().LevelsProgression; }

protected:
    RemoteLevelsProgressionConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteLevelsProgressionConfigData& data) override;

private:
    // Throws on the first fault among the registry's pools.
    void CheckRegistry() const;
    LevelSetup Resolve(const std::optional<RemoteLevelSetup>& source, const std::string& path) const;
    // The reverse of Resolve: a pool without a key throws, because the document couldn't name it.
    RemoteLevelSetup Export(const LevelSetup& setup, const std::string& path) const;

    // LoadRemoteData changes this one; catalog and registry are just read. All three must outlive
    // the loader.
    LevelsProgressionConfig& config;
    const LevelsConfig& catalog;
    const RemoteConfig& registry;
};

} // namespace KV
