/*
 * Chooses the setup for a level number and validates the configuration it chooses from. Select
 * prefers a numbered setup, then draws among the random ones by weight, and without any of those
 * repeats a numbered one. The draw depends on the seed and the level number alone; nothing is
 * remembered between calls, so the order of calls doesn't matter. Select doesn't validate: that is
 * done by ValidateConfiguration, and by ApplyProgression before it replaces the lists.
 */
#include "game/levels/LevelsProgressionConfig.h"

#include "engine/core/Errors.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "game/levels/bots/Limits.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <set>

namespace KV
{

namespace
{

/// Looks for the first fault. Its sentences name the place.
class Validation
{
public:
    Validation(const LevelsConfig& catalog, std::string_view config) : catalog(catalog), config(config) {}

    void Check(const std::vector<NumberedLevelSetup>& numbered,
               const std::vector<WeightedRandomLevelSetup>& random) const
    {
        // The catalogue comes first because CheckSetup looks levels up in it.
        CheckCatalog();
        CheckNumbered(numbered);
        CheckRandom(random);
        Demand(!numbered.empty() || !random.empty(), "NumberedLevels and RandomLevels must not both be empty.");
    }

private:
    void CheckCatalog() const
    {
        std::set<std::string> ids;
        for (std::size_t i = 0; i < catalog.Configs.size(); i++)
        {
            const auto& level = catalog.Configs[i];
            // The order counts: null is ruled out before Id is read, and insert tells by its
            // second value whether the id is new.
            Demand(level && !Trim(level->Id()).empty() && ids.insert(level->Id()).second,
                   fmt::format("LevelsConfig[{}] must have a non-empty, unique level id.", i));
        }
    }

    void CheckNumbered(const std::vector<NumberedLevelSetup>& levels) const
    {
        std::set<int> numbers;
        for (std::size_t i = 0; i < levels.size(); i++)
        {
            const std::string path = fmt::format("NumberedLevels[{}]", i);
            Demand(levels[i].LevelNumber > 0 && numbers.insert(levels[i].LevelNumber).second,
                   path + " must contain a positive, unique level number.");
            CheckSetup(levels[i].Setup, path + ".Setup");
        }
    }

    void CheckRandom(const std::vector<WeightedRandomLevelSetup>& levels) const
    {
        std::set<std::string> ids;
        for (std::size_t i = 0; i < levels.size(); i++)
        {
            const std::string path = fmt::format("RandomLevels[{}]", i);
            Demand(!Trim(levels[i].StableId).empty() && ids.insert(levels[i].StableId).second,
                   path + " must contain a non-empty, unique stable id.");
            Demand(IsWeight(levels[i].Weight), path + ".Weight must be finite and greater than zero.");
            CheckSetup(levels[i].Setup, path + ".Setup");
        }
    }

    void CheckSetup(const LevelSetup& setup, const std::string& path) const
    {
        const auto& levels = catalog.Configs;
        // This compares pointers, not ids: another LevelConfig object with the same id is refused.
        Demand(setup.LevelConfig && std::ranges::find(levels, setup.LevelConfig) != levels.end(),
               path + ".LevelConfig must reference an entry from LevelsConfig.");
        Demand(!setup.OpponentPools.empty(), path + ".OpponentPools must contain at least one entry.");
        for (std::size_t i = 0; i < setup.OpponentPools.size(); i++)
        {
            const auto& pool = setup.OpponentPools[i];
            const std::string place = fmt::format("{}.OpponentPools[{}]", path, i);
            Demand(pool != nullptr, place + " is null.");
            // A null pool has thrown by now. An empty text means that the pool has no fault.
            const std::string fault = pool->GetFault();
            Demand(fault.empty(), place + ": " + fault);
            // A pool may do without a names pool, but one that is assigned must hold usable names.
            if (pool->NamesPool) CheckNames(pool->NamesPool->Names, place + ".NamesPool");
        }
        // Without the override, the wind fields aren't looked at and may stay empty.
        if (setup.OverrideWindSettings) CheckWind(setup, path);
    }

    void CheckNames(const std::vector<std::string>& names, const std::string& path) const
    {
        Demand(!names.empty(), path + " is assigned but contains no names.");
        std::set<std::string> known;
        // Only the test for emptiness trims; duplicates are found by the exact text.
        for (std::size_t i = 0; i < names.size(); i++)
            Demand(!Trim(names[i]).empty() && known.insert(names[i]).second,
                   fmt::format("{}.Names[{}] is empty or duplicated.", path, i));
    }

    void CheckWind(const LevelSetup& setup, const std::string& path) const
    {
        Demand(IsChance(setup.WindyLevelProbability),
               path + ".WindyLevelProbability must be finite and in the [0, 1] range.");
        Demand(!setup.WindWeathers.empty(),
               path + ".WindWeathers must contain at least one entry when wind is overridden.");
        for (std::size_t i = 0; i < setup.WindWeathers.size(); i++)
        {
            const WindWeatherConfig* weather = setup.WindWeathers[i].get();
            const std::string place = fmt::format("{}.WindWeathers[{}]", path, i);
            Demand(weather && IsWeight(weather->Weight),
                   place + " must be non-null and have a finite positive weight.");
            const RangeValue &strength = weather->StrengthDegrees, &change = weather->StrengthChangeDegrees;
            // The strength may be negative, as it only has to be finite. The change and the
            // minimum magnitude may be 0, but not less.
            Demand(strength.IsFinite() && change.IsFinite() && change.Min() >= 0 &&
                       std::isfinite(weather->MinimumStrengthMagnitudeDegrees) &&
                       weather->MinimumStrengthMagnitudeDegrees >= 0 && IsChance(weather->StrengthChangeProbability),
                   place + " requires finite strengths, non-negative change and minimum magnitude, and a change "
                           "probability in [0, 1].");
        }
    }

    // The message is built before the call even when isRight holds, so it must not read anything
    // that the condition is there to rule out.
    void Demand(bool isRight, const std::string& message) const
    {
        if (!isRight) throw InvalidOperationError(fmt::format("LevelsProgressionConfig '{}': {}", config, message));
    }

    // Both members only borrow, so a Validation should not outlive the expression that creates it.
    const LevelsConfig& catalog;
    std::string_view config;
};

/// The level whose chance this one has. The first forty don't come again: they have fewer to choose from. 41 is also
/// the MinLevelNumber of six rows in Configs/LevelsProgression.
int FindShuffled(int levelNumber)
{
    constexpr int first = 41, last = LevelsProgressionConfig::LastShuffled;
    // The range from 41 to 200 has 160 numbers. 200 stays 200, 201 gives 41 + 160 % 160 = 41, 360
    // gives 41 + 319 % 160 = 200, and 361 is back at 41.
    return levelNumber <= last ? levelNumber : first + (levelNumber - first) % (last + 1 - first);
}

} // namespace

void LevelsProgressionConfig::ValidateConfiguration(const LevelsConfig& catalog) const
{
    Validation(catalog, Name()).Check(NumberedLevels, RandomLevels);
}

void LevelsProgressionConfig::ApplyProgression(int seed, std::vector<NumberedLevelSetup> numbered,
                                               std::vector<WeightedRandomLevelSetup> random,
                                               const LevelsConfig& catalog)
{
    // This has to come before the first assignment: when it throws, the seed and both lists are
    // still the old ones.
    Validation(catalog, Name()).Check(numbered, random);
    Seed = seed;
    NumberedLevels = std::move(numbered);
    RandomLevels = std::move(random);
}

// The Choice refers into NumberedLevels or RandomLevels, so it must not be used after
// ApplyProgression has replaced them.
LevelsProgressionConfig::Choice LevelsProgressionConfig::Select(int levelNumber, int seed) const
{
    if (levelNumber < 1)
        throw ArgumentOutOfRangeError("levelNumber", std::to_string(levelNumber), "Level number must be positive.");
    const auto numbered = std::ranges::find(NumberedLevels, levelNumber, &NumberedLevelSetup::LevelNumber);
    if (numbered != NumberedLevels.end()) return {numbered->Setup, nullptr};
    const double drawn = GetRandomValue(seed, FindShuffled(levelNumber));
    if (RandomLevels.empty())
    {
        if (NumberedLevels.empty())
            throw InvalidOperationError(fmt::format("LevelsProgressionConfig '{}': There are no levels.", Name()));
        // As drawn is below 1, the index stays below the size: with 5 setups, 0.5 gives 2.5 and so
        // index 2.
        return {NumberedLevels[static_cast<std::size_t>(drawn * static_cast<double>(NumberedLevels.size()))].Setup,
                nullptr};
    }

    double total = 0;
    // The last entry stands in when no entry has reached its MinLevelNumber yet.
    const WeightedRandomLevelSetup* chosen = &RandomLevels.back();
    for (const WeightedRandomLevelSetup& entry : RandomLevels)
        if (levelNumber >= entry.MinLevelNumber)
        {
            // The true level number decides who takes part, not the shuffled one. So levels 41 and
            // 201 share a drawn value, but may choose from different entries. The last of those
            // taking part stays chosen in case rounding lets the loop below find none.
            total += entry.Weight;
            chosen = &entry;
        }
    const double threshold = total * drawn;
    double passed = 0;
    // Entries that don't take part add nothing to passed. With weights 1 and 3 and a drawn value
    // of 0.5, the threshold is 2: the first entry reaches only 1, the second reaches 4 and is
    // chosen.
    for (const WeightedRandomLevelSetup& entry : RandomLevels)
        if (levelNumber >= entry.MinLevelNumber && threshold < (passed += entry.Weight))
        {
            chosen = &entry;
            break;
        }
    return {chosen->Setup, &chosen->StableId};
}

double LevelsProgressionConfig::GetRandomValue(int seed, int levelNumber)
{
    // The seed fills the upper 32 bits and the level number the lower ones, so no two pairs share
    // a key. Seed 1 and level 41 give 4294967337. Another layout would change everybody's levels.
    const auto key =
        static_cast<std::uint64_t>(static_cast<std::uint32_t>(seed)) << 32 | static_cast<std::uint32_t>(levelNumber);
    return Random(key).Double();
}

} // namespace KV
