/*
 * Keeps a difficulty for each pool's Id, hands it to the pool's BotSelector for picking, and
 * stores what the selector makes of a battle's outcome.
 */
#include "game/levels/opponents/MissionDifficultyService.h"

#include <set>

namespace KV
{

std::shared_ptr<BotDifficultyConfig> MissionDifficultyService::Pick(const OpponentPoolConfig& pool) const
{
    return pool.BotSelector ? pool.BotSelector->Pick(GetDifficulty(pool)) : nullptr;
}

std::optional<float> MissionDifficultyService::GetDifficulty(const OpponentPoolConfig& pool) const
{
    const float* difficulty = difficulties.Find(pool.Id());
    return difficulty ? std::optional(*difficulty) : std::nullopt;
}

void MissionDifficultyService::RecordBattle(const std::vector<std::shared_ptr<OpponentPoolConfig>>& pools, bool won)
{
    std::set<const OpponentPoolConfig*> done;
    for (const auto& pool : pools)
    {
        // Without this set, two opponents from one pool would move its difficulty twice.
        if (!pool->BotSelector || !done.insert(pool.get()).second) continue;
        // The selector gets no value before the first battle, and when it returns none, nothing is
        // stored.
        if (const std::optional<float> next = pool->BotSelector->Advance(GetDifficulty(*pool), won))
            difficulties[pool->Id()] = *next;
    }
}

void MissionDifficultyService::Load(const SaveData& data)
{
    difficulties = data.MissionDifficulty.PoolDifficulties;
    // Saved figures may lie outside the range.
    for (auto& [pool, difficulty] : difficulties)
        difficulty = std::clamp(difficulty, 0.0f, 1.0f);
}

} // namespace KV
