#pragma once

#include "game/core/remote/RemoteConfigLoader.h"
#include "game/levels/RemoteConfig.h"

namespace KV
{

struct RemoteOpponentPoolEntry
{
    std::string Key; // in Configs/Remote
    std::optional<float> TargetWinRate, DifficultyStepDown, StartDifficulty;

    static void Mark(Marks<RemoteOpponentPoolEntry>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteOpponentPoolEntry, (), (Key, TargetWinRate, DifficultyStepDown, StartDifficulty))

struct RemoteOpponentPoolsConfigData
{
    std::vector<RemoteOpponentPoolEntry> Entries;

    static void Mark(Marks<RemoteOpponentPoolsConfigData>& marks);
};
BOOST_DESCRIBE_STRUCT(RemoteOpponentPoolsConfigData, (), (Entries))

/// Changes from afar how pools follow the player's wins and losses. A document with a single fault changes nothing.
class RemoteOpponentPoolsConfigLoader : public RemoteConfigLoader<RemoteOpponentPoolsConfigData>
{
public:
    explicit RemoteOpponentPoolsConfigLoader(const RemoteConfig& registry) : registry(registry) {}

    std::string DataSource() const override { return Documents().OpponentPools; }

protected:
    RemoteOpponentPoolsConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteOpponentPoolsConfigData& data) override;

private:
    const RemoteConfig& registry;
};

} // namespace KV
