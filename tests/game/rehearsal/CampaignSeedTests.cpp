/*
 * Checks the authored campaign: each numbered level brings a new LevelConfig, and random levels
 * draw only on those already met. The stored seed must also keep the order varied.
 */
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/career/CampaignSeed.h"

#include <gtest/gtest.h>
#include <set>

using namespace KV;

namespace
{

TEST(Campaign, TeachesEachPlaceAndThenKeepsThemVaried)
{
    const Application application;
    const RehearsalStage stage;
    const auto campaign = Assets::Current().Load<LevelsProgressionConfig>("Configs/LevelsProgression");
    // Holds addresses, so two levels count as the same place only if they share one config object.
    std::set<const LevelConfig*> met;
    for (const NumberedLevelSetup& level : campaign->NumberedLevels)
        EXPECT_TRUE(met.insert(level.Setup.LevelConfig.get()).second) << level.LevelNumber << " is new twice";
    for (const WeightedRandomLevelSetup& level : campaign->RandomLevels)
        EXPECT_TRUE(met.contains(level.Setup.LevelConfig.get())) << level.StableId << " comes without its lesson";
    EXPECT_TRUE(KeepsPlacesVaried(*campaign, campaign->Seed)) << "build/dev/career --find-seed tells another seed";
}

} // namespace
