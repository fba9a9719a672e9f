/*
 * Tests that anchors are lost with the cells they sit on. The first test plays random removals
 * against a plain list of cell indices per lamp, and the second follows anchors through the life
 * of a voxel object: registered before there are cells, then with cells, then at its destruction.
 */
#include "engine/core/Log.h"
#include "tests/voxels/Lamp.h"
#include "tests/voxels/VoxelWorld.h"

#include <gtest/gtest.h>
#include <map>

using namespace Cindrel;
using namespace Engine;

namespace
{

TEST(VoxelAnchors, GoWithTheirCells)
{
    std::mt19937 random(8);
    const VoxelGrid grid = TestGrids::Noise(9, 8, 7, 0.8f, 1, random);
    VoxelAnchorRegistry anchors(grid);
    VoxelObserverCallbackQueue queue;
    std::vector<std::shared_ptr<Lamp>> lamps(20);
    std::vector<std::vector<int>> expected(lamps.size()); // the naive list
    for (std::size_t i = 0; i < lamps.size(); i++)
    {
        lamps[i] = std::make_shared<Lamp>();
        for (int anchor = 0; anchor < 5; anchor++)
        {
            const IVec3 at(random() % 9, random() % 8, random() % 7);
            anchors.Register(*lamps[i], at, queue);
            // An anchor on an empty cell is not expected to hold. Two anchors of one lamp may
            // share a cell, so an index can stand here twice.
            if (grid(at.x, at.y, at.z)) expected[i].push_back(grid.CoordToIndex(at.x, at.y, at.z));
        }
        std::ranges::sort(expected[i]);
    }

    for (int round = 0; round < 200; round++)
    {
        // Takes 1 to 20 cells, which may repeat or be empty already; the registry has to bear
        // both.
        std::vector<IVec3> removed(1 + random() % 20);
        for (IVec3& cell : removed)
        {
            cell = {static_cast<int>(random() % 9), static_cast<int>(random() % 8), static_cast<int>(random() % 7)};
            grid(cell.x, cell.y, cell.z) = 0;
            for (std::vector<int>& places : expected)
                std::erase(places, grid.CoordToIndex(cell.x, cell.y, cell.z));
        }
        // Either way of telling the registry must leave the same anchors, and the cells are
        // emptied before it is told.
        if (anchors.PrefersRemovedVoxelLookup(static_cast<int>(removed.size())))
            for (const IVec3 cell : removed)
                anchors.NotifyRemoved(cell, queue);
        else
            anchors.SweepRemoved(queue);

        const std::size_t some = random() % lamps.size();
        if (const auto handle = lamps[some]->Handles[random() % 5]; handle->IsRegistered())
        {
            const IVec3 at = handle->Coordinate();
            handle->Unregister();
            // Erases one entry only, as another anchor of the lamp may still hold the same cell.
            expected[some].erase(std::ranges::find(expected[some], grid.CoordToIndex(at.x, at.y, at.z)));
        }
        for (std::size_t i = 0; i < lamps.size(); i++)
            ASSERT_EQ(lamps[i]->Places(grid), expected[i]) << "round " << round << ", lamp " << i;
    }
    queue.Drain();
}

TEST(VoxelAnchors, HearOfTheirObjectsLife)
{
    VoxelWorld world;
    VoxelsContainer& wall = world.MakeAsleep();
    const auto lamp = std::make_shared<Lamp>(), sign = std::make_shared<Lamp>();
    VoxelObserverCallbackQueue queue;
    wall.Anchors().Register(*lamp, {1, 1, 1}, queue); // waits for cells
    wall.Anchors().Register(*sign, {3, 3, 3}, queue);
    wall.Anchors().Register(*sign, {9, 9, 9}, queue);
    EXPECT_EQ(lamp->Lost + sign->Lost, 0);

    VoxelGrid grid(4, 4, 4);
    grid(1, 1, 1) = TestGrids::Tone(0);
    world.application.Finish(wall.InitializeRuntimeDataAsync(grid));
    EXPECT_EQ(lamp->Lost, 0);
    // One cell is empty and the other lies outside the 4x4x4 grid. Both losses arrive in a single
    // call.
    EXPECT_EQ(sign->Lost, 2);
    EXPECT_EQ(sign->Calls, 1);

    wall.Anchors().Register(*sign, {1, 1, 1}, queue);
    wall.Anchors().Register(*sign, {2, 2, 2}, queue); // empty: lost inside the call
    EXPECT_EQ(sign->Lost, 3);
    lamp->Throws = true; // the others hear of it all the same
    const LogCapture log;
    Destroy(wall.Object());
    world.Run(1);
    EXPECT_EQ(lamp->Calls, 1);
    // The anchor at (1, 1, 1) was the last one left to the sign, after three losses.
    EXPECT_EQ(sign->Lost, 4);
    EXPECT_TRUE(log.Contains("The lamp is broken."));
}

} // namespace
