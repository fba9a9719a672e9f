/*
 * Describes two remote documents and declares a loader for each. The optional fields let a
 * document leave a value out, which is different from giving an empty or zero one.
 * GetDefaultConfig fills a document from the local config, and LoadRemoteData carries one the
 * other way.
 */
#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/meta/chests/ChestsConfig.h"

namespace KV
{

// The publisher's documents about chests. Each counts as a whole or not at all, and the log says why not.

struct RemoteChestData
{
    // Not optional: it finds the local chest and is never itself overridden.
    std::string Id;
    std::optional<int> Picks;
    std::optional<std::vector<float>> RarityWeights;
    std::optional<std::vector<ChestCardsRow>> CardsByLevel;
};
// Boost.Describe sees just the members listed here, so a new field must be added to this list too.
BOOST_DESCRIBE_STRUCT(RemoteChestData, (), (Id, Picks, RarityWeights, CardsByLevel))

struct RemoteChestsConfigData
{
    std::optional<std::vector<RemoteChestData>> Chests;
};
BOOST_DESCRIBE_STRUCT(RemoteChestsConfigData, (), (Chests))

class RemoteChestsConfigLoader : public RemoteConfigLoader<RemoteChestsConfigData>
{
public:
    explicit RemoteChestsConfigLoader(ChestsConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().Chests; }

protected:
    RemoteChestsConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteChestsConfigData& data) override;

private:
    // Held by reference and written to by LoadRemoteData, so it must outlive the loader.
    ChestsConfig& config;
};

struct RemoteDailyChestsConfigData
{
    std::optional<DailyTimeData> ResetTime;
    std::optional<Restrictions> ActivityRestrictions;
    std::optional<std::vector<std::string>> Chests, AdChests; // by id
    std::optional<int> AdRoundsPerDay;
};
BOOST_DESCRIBE_STRUCT(RemoteDailyChestsConfigData, (),
                      (ResetTime, ActivityRestrictions, Chests, AdChests, AdRoundsPerDay))

class RemoteDailyChestsConfigLoader : public RemoteConfigLoader<RemoteDailyChestsConfigData>
{
public:
    RemoteDailyChestsConfigLoader(DailyChestsConfig& config, const ChestsConfig& catalog)
        : config(config), catalog(catalog)
    {}

    std::string DataSource() const override { return Documents().DailyChests; }

protected:
    RemoteDailyChestsConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteDailyChestsConfigData& data) override;

private:
    DailyChestsConfig& config;
    // Only searched for chests here, never changed.
    const ChestsConfig& catalog;
};

} // namespace KV
