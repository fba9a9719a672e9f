#pragma once

#include "game/combat/wind/WindConfig.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/opponents/OpponentPoolConfig.h"

#include <vector>

namespace KV
{

/// One way to play a level.
struct LevelSetup
{
    std::shared_ptr<KV::LevelConfig> LevelConfig;
    bool OverrideWindSettings = false; // then the next two count, and not those of all levels
    float WindyLevelProbability = 0;
    KV::WindWeathers WindWeathers;
    std::vector<std::shared_ptr<OpponentPoolConfig>> OpponentPools; // one for each opponent, in the order of the places

    BOOST_DESCRIBE_CLASS(LevelSetup, (),
                         (LevelConfig, OverrideWindSettings, WindyLevelProbability, WindWeathers, OpponentPools), (),
                         ())
};

/// For one level number.
struct NumberedLevelSetup
{
    int LevelNumber = 1;
    LevelSetup Setup;

    BOOST_DESCRIBE_CLASS(NumberedLevelSetup, (), (LevelNumber, Setup), (), ())
};

/// For all numbers without a setup of their own. Where there is none of these, one of the numbered ones comes again.
struct WeightedRandomLevelSetup
{
    std::string StableId; // saves and reports name it
    float Weight = 1;
    int MinLevelNumber = 0; // before that it doesn't come
    LevelSetup Setup;

    BOOST_DESCRIBE_CLASS(WeightedRandomLevelSetup, (), (StableId, Weight, MinLevelNumber, Setup), (), ())
};

/// The endless campaign. Whoever has the same seed, order and weights meets the same levels.
class LevelsProgressionConfig : public Asset
{
public:
    using Asset::Asset;

    /// After this level, chance repeats itself: no seed could keep places varied for ever.
    static constexpr int LastShuffled = 200;

    int Seed = 1;
    std::vector<NumberedLevelSetup> NumberedLevels;
    std::vector<WeightedRandomLevelSetup> RandomLevels;

    /// InvalidOperationError at the first fault.
    void ValidateConfiguration(const LevelsConfig& catalog) const;

    /// From the publisher: all of it, or an InvalidOperationError at the first fault.
    void ApplyProgression(int seed, std::vector<NumberedLevelSetup> numbered,
                          std::vector<WeightedRandomLevelSetup> random, const LevelsConfig& catalog);

    /// Null for a level with a setup of its own.
    struct Choice
    {
        const LevelSetup& Setup;
        const std::string* RandomLevelId;
    };

    /// ArgumentOutOfRangeError for a number below 1, InvalidOperationError when there is nothing to choose from.
    Choice Select(int levelNumber) const { return Select(levelNumber, Seed); }

    /// As it would be with another seed.
    Choice Select(int levelNumber, int seed) const;

    /// From 0 to 1, 1 excluded: the same for everybody.
    static double GetRandomValue(int seed, int levelNumber);

private:
    BOOST_DESCRIBE_CLASS(LevelsProgressionConfig, (Asset), (Seed, NumberedLevels, RandomLevels), (), ())
};

} // namespace KV
