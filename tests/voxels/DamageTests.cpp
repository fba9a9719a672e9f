#include "engine/core/Log.h"
#include "tests/voxels/DamageWorld.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;
using Status = VoxelDamageStatus;

namespace
{

TEST(Damage, MakesHolesThatAreSeenAndFeltTogether)
{
    DamageWorld world;
    DestructibleVoxels& house = world.MakeBreakable(TestGrids::House(20));
    VoxelsContainer& container = *house.VoxelsContainer();
    const Mesh* const whole = world.Shown(container);
    const auto effect = std::make_shared<TestEffect>();

    const Task<VoxelDamageReport> answer = house.DamageAsync(world.Hit({0.5f, 1.5f, 0.5f}, 3, effect));
    EXPECT_EQ(container.Data(0, 1, 0), 0u);
    EXPECT_EQ(world.Shown(container), whole);
    const VoxelDamageReport report = world.Finish(answer);
    EXPECT_EQ(report, (VoxelDamageReport{Status::Completed, 1, 1, report.DirectRemovedVoxels, 0, 1}));
    EXPECT_TRUE(world.ShowsItsCellsSoon(house));
    ASSERT_EQ(effect->All.size(), 1u);
    EXPECT_EQ(effect->All[0]->Steps, "vmp");
    EXPECT_EQ(static_cast<int>(effect->All[0]->Voxels.size()), report.DirectRemovedVoxels);
}

TEST(Damage, LetsFallWhatHangsInTheAir)
{
    DamageWorld world;
    DestructibleVoxels& gallows = world.MakeBreakable(world.Gallows());
    const auto effect = std::make_shared<TestEffect>();
    gallows.CollapseHangingParts = true;
    gallows.HangingPartsEffect = effect;
    const VoxelDamageReport report = world.Finish(gallows.DamageAsync(world.Hit({1.5f, 5.5f, 1.5f}, 1)));
    EXPECT_EQ(report.DirectRemovedVoxels, 3);
    EXPECT_EQ(report.BatchCollapsedVoxels, 13);
    ASSERT_EQ(effect->All.size(), 1u);
    EXPECT_EQ(effect->All[0]->Voxels.size(), 13u);
    EXPECT_EQ(effect->All[0]->Context.Reason, VoxelRemovalReason::DetachedIsland);
    EXPECT_EQ(effect->All[0]->Context.Impact.Strength, 0);
    EXPECT_EQ(effect->All[0]->Context.DetachPivotWorld, Vec3(1.5f, 5.5f, 1.5f));
    EXPECT_TRUE(world.ShowsItsCellsSoon(gallows));
}

} // namespace
