#pragma once

#include "game/core/save/SaveData.h"
#include "game/levels/opponents/OpponentPoolConfig.h"

namespace KV
{

/// Remembers for each pool of opponents how good they have to be for this player.
class MissionDifficultyService : public ISavable
{
public:
    /// Null when nobody drives the opponents of this pool.
    std::shared_ptr<BotDifficultyConfig> Pick(const OpponentPoolConfig& pool) const;

    /// From 0 to 1; nothing before the first battle against this pool.
    std::optional<float> GetDifficulty(const OpponentPoolConfig& pool) const;

    /// After a battle against these, one for each opponent. A pool that stands there twice counts once.
    void RecordBattle(const std::vector<std::shared_ptr<OpponentPoolConfig>>& pools, bool won);

    void Load(const SaveData& data) override;

    void Save(SaveData& data) override { data.MissionDifficulty.PoolDifficulties = difficulties; }

private:
    OrderedMap<std::string, float> difficulties;
};

} // namespace KV
