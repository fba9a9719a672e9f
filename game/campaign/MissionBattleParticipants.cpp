/*
 * Builds one setup for each opponent that has a spawn point, joining its pool, a bot picked by
 * difficulty, a name and the level's opponent profile. Names come from shuffled bags that live for
 * one call, so the next call shuffles anew.
 */
#include "game/campaign/MissionBattleParticipants.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"

#include <fmt/format.h>
#include <map>

namespace KV
{

namespace
{

/// The names of one pool in any order, each once; then none.
class NamesBag
{
public:
    explicit NamesBag(const OpponentNamesPoolConfig& pool) : names(pool.Names)
    {
        // Shuffles from the back, swapping each place with one not yet settled. Lists of no or one
        // name skip the loop.
        for (int last = static_cast<int>(names.size()) - 1; last > 0; last--)
            std::swap(names[static_cast<std::size_t>(last)],
                      names[static_cast<std::size_t>(Random::Current().Range(0, last + 1))]);
    }

    std::string Draw() { return next < names.size() ? names[next++] : std::string(); }

private:
    std::vector<std::string> names;
    std::size_t next = 0;
};

} // namespace

std::vector<OpponentEntitySetup> MissionBattleParticipants::CreateOpponentSetups()
{
    const MissionLevelMode::Pools pools = level.OpponentPoolsIn(places);
    if (const std::size_t wanted = level.OpponentPools().size(); wanted > pools.size())
        Log::Warning(
            fmt::format("Level {} has {} opponents for {} spawn points.", level.LevelNumber(), wanted, pools.size()));
    // Keyed by the address of the names config, so opponents who share one also share its bag.
    // With two names in it, a third opponent gets an empty name.
    std::map<const OpponentNamesPoolConfig*, NamesBag> bags;
    std::vector<OpponentEntitySetup> setups;
    for (const auto& pool : pools)
    {
        std::string name;
        if (const auto* names = pool->NamesPool.get()) name = bags.try_emplace(names, *names).first->second.Draw();
        auto bot = difficulty.Pick(*pool);
        setups.push_back(opponents.Create(*pool, std::move(bot), std::move(name), level.OpponentProfile()));
    }
    return setups;
}

} // namespace KV
