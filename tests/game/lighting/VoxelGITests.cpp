/*
 * Checks light worked out on a voxel grid, from single steps up to whole running scenes. The first
 * tests compare grid sizes, ray hits and corner darkening with numbers or with a slower method.
 * Village then builds a random but repeatable scene, whose light is either updated piece by piece
 * and compared with a fresh build, or started, paused and dropped at random moments. The long
 * tests share the job workers and the native memory counter, so both are compared with their
 * values from the start.
 */
#include "engine/async/Combine.h"
#include "engine/core/Random.h"
#include "engine/host/Application.h"
#include "engine/jobs/NativeArray.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Transform.h"
#include "game/lighting/voxels/VoxelGIOcclusion.h"
#include "game/lighting/voxels/VoxelGIRuntime.h"
#include "tests/voxels/VoxelWorld.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <thread>

using namespace KV;

namespace
{

// Marks a cell in both places that describe it: its own byte, and one bit in the 64-bit mask of
// its brick. The two must agree. The old mask is read first so that cells filled earlier in the
// same brick stay; filling a cell twice changes nothing.
void Fill(const VoxelGIGridData& cells, IVec3 cell)
{
    const IVec3 brick = cell / VoxelGIGrid::BrickCells, in = cell - brick * VoxelGIGrid::BrickCells;
    cells.Occupancy[VoxelGIGrid::Index(cell, cells.Size)] = 1;
    const std::uint64_t before = cells.Bricks[VoxelGIGrid::Index(brick, cells.BrickSize)];
    cells.SetBrick(brick, before | 1ull << VoxelGITracing::MemberOf(in));
}

TEST(VoxelGI, CountsInWholeBricks)
{
    // Sizes are rounded up to bricks of 4 cells, and there is at least one. With cells of 0.5, a
    // height of 2.01 needs 5 cells, so 2 bricks, which reach up to 4; the negative size still gets
    // one brick.
    const VoxelGIGrid exact(Vec3(0), {2, 2.01f, -1}, 0.5f);
    EXPECT_EQ(exact.BrickSize, IVec3(1, 2, 1));
    EXPECT_EQ(exact.Max(), Vec3(2, 4, 2));
    // The end of a region is exclusive and rounded up, the start rounded down: 1 to 5 touches
    // bricks 0 and 1, given as 0 to 2.
    EXPECT_EQ((VoxelGIRegion{{1, 1, 1}, {5, 5, 5}}.ToBricks()), (VoxelGIRegion{{0, 0, 0}, {2, 2, 2}}));
    EXPECT_TRUE(exact.WorldToCells({Vec3(9), Vec3(10)}, 0).IsEmpty());
    // The region grows by the radius and then to whole bricks: 10 - 3 = 7 goes down to 4, and 11 +
    // 3 = 14 goes up to 16.
    EXPECT_EQ(VoxelGIOcclusion::CellsAround({{10, 10, 10}, {11, 11, 11}}, 3, IVec3(64)),
              (VoxelGIRegion{{4, 4, 4}, {16, 16, 16}}));
    // The code is 1 + 32 × red + 4 × green + blue, with red and blue rounded to 0–3 and green to
    // 0–7. For 0x80 these are 2, 4 and 2, so 1 + 64 + 16 + 2 = 83. Red and blue round up from 0x2B
    // on, hence 5 and then 38. The added 1 keeps black apart from 0.
    const std::pair<std::uint32_t, int> albedo[] = {{0xFFFFFF40, 128}, {0xFF000040, 97}, {0x00FF0040, 29},
                                                    {0x0000FF40, 4},   {0x80808040, 83}, {0x2A2A2A40, 5},
                                                    {0x2B2B2B40, 38},  {0x00000040, 1}};
    for (const auto& [voxel, code] : albedo)
        EXPECT_EQ(VoxelGITracing::EncodeAlbedo(voxel), code) << std::hex << voxel;
}

TEST(VoxelGI, FindsWhatASlowRayFinds)
{
    Random random(3);
    VoxelGIGrid grid(Vec3(0), Vec3(24), 1);
    const VoxelGIGridData cells(grid);
    for (int i = 0; i < 160; i++)
        Fill(cells, IVec3(random.Range(0, 24), random.Range(0, 24), random.Range(0, 24)));
    int hits = 0;
    for (int i = 0; i < 3000; i++)
    {
        const Vec3 origin = Vec3(random.Value(), random.Value(), random.Value()) * 23.9f, way = random.OnUnitSphere();
        VoxelGIHit hit;
        const bool isHit = VoxelGITracing::Trace(cells, origin, way, 20, hit);
        constexpr float step = 0.002f;
        const auto cellAt = [&](float distance) {
            const Vec3 place = origin + way * distance;
            // Rounding down matters just outside the grid: a cast alone would turn -0.5 into 0 and
            // put the place in a cell of the grid.
            return IVec3(ToInt32(std::floor(place.x)), ToInt32(std::floor(place.y)), ToInt32(std::floor(place.z)));
        };
        float distance = 0;
        const IVec3 start = cellAt(0);
        // The cell the ray starts in doesn't count, even when it is solid, so the slow ray skips
        // it just as the traced one does.
        while (distance < 20 && (cellAt(distance) == start || !cells.IsSolid(cellAt(distance))))
            distance += step;
        if (!isHit)
        {
            EXPECT_GE(distance, 19.99f) << i;
            continue;
        }
        hits++;
        if (std::abs(hit.Distance - distance) > 2 * step) // the slow one may step over a corner
            EXPECT_LT(hit.Distance, distance) << i;
        EXPECT_TRUE(cells.IsSolid(hit.Cell)) << i;
        // The cell before the hit must share a face with it, which a length of 1 between whole
        // cells means.
        EXPECT_EQ(Length(Vec3(hit.Cell - hit.PreviousCell)), 1) << i;
    }
    // Keeps the test from passing on rays that nearly all miss.
    EXPECT_GT(hits, 200);
}

TEST(VoxelGI, DarkensCorners)
{
    const VoxelGIGrid grid(Vec3(0), Vec3(32), 1);

    const struct
    {
        const char* Name;
        bool (*IsSolid)(IVec3 cell);
        int Open;
    } cases[] = {
        {"open air", [](IVec3) { return false; }, 255},
        {"floor", [](IVec3 c) { return c.y < 16; }, 255},
        {"floor and wall", [](IVec3 c) { return c.y < 16 || c.x < 16; }, 146},
        {"corner of a room", [](IVec3 c) { return c.y < 16 || c.x < 16 || c.z < 16; }, 83},
        {"walled in", [](IVec3 c) { return c != IVec3(16); }, 1},
    };

    for (const auto& [name, isSolid, open] : cases)
    {
        const VoxelGIGridData cells(grid);
        for (int i = 0; i < grid.CellCount(); i++)
            if (const IVec3 cell = grid.AllCells().CellAt(i); isSolid(cell)) Fill(cells, cell);
        const VoxelGIOcclusion occlusion(cells, NativeArray<std::uint8_t>(grid.CellCount()), 3, grid.AllCells());
        // Each pass is finished for the whole grid before the next begins. The last one counts in
        // bricks, and 32 cells make 8 of them.
        for (int i = 0; i < 32; i++)
            occlusion.SumSquares(i);
        for (int i = 0; i < 32; i++)
            occlusion.FindOpenness(i);
        for (int i = 0; i < 8; i++)
            occlusion.FillSolid(i);
        // The values fit the open share of the 7 × 7 × 7 cells around, measured against the 4/7
        // left above a floor and capped at 255. Beside a wall it is 4/7 × 4/7, so 255 × 4/7 ≈ 146;
        // in a room's corner another 4/7 gives 83. One open cell of 343 still gives 1.
        EXPECT_EQ(occlusion.Openness[VoxelGIGrid::Index(IVec3(16), grid.Size)], open) << name;
    }
}

/// A few turned and scaled houses, walls and stones, that break and come back.
struct Village : VoxelWorld
{
    explicit Village(unsigned seed) : Dice(static_cast<int>(seed))
    {
        Config->CellSize = 0.5f;
        Config->RaysPerCell = 16;
        // Without waiting times, a change can be picked up within the few steps the tests run.
        Config->PollInterval = 0;
        Config->SettleDelay = 0;
        Config->LogTimings = false;
        for (int i = 0; i < 6; i++)
        {
            Cindrel::VoxelsContainer& object = MakeAsleep();
            object.SetAsset(MakeModel(i < 3 ? TestGrids::House(24) : TestGrids::Terrain(40, 20, 40)));
            Transform& place = object.GetTransform();
            // Values in braces are worked out from left to right, so the same seed gives the same
            // place with any compiler.
            place.SetPosition({14 * Dice.Value(), 3 * Dice.Value(), 14 * Dice.Value()});
            place.SetRotation(i % 2 ? FromEuler({0, 90.f * static_cast<float>(i), 0})
                                    : FromEuler({20 * Dice.Value(), 360 * Dice.Value(), 0}));
            place.SetLocalScale(Vec3(0.2f + 0.1f * Dice.Value()));
            object.Object().GetOrAdd<MeshRenderer>().StaticShadowCaster = true;
            object.Object().SetActive(true);
            Objects.push_back(&object);
        }
        Run(10);
    }

    // Builds the light for the scene as it stands and waits until it is done. Updates aren't
    // started, so a caller who only wants something to compare with gets a result that doesn't
    // follow later changes.
    std::shared_ptr<VoxelGIRuntime> Light()
    {
        auto light = std::make_shared<VoxelGIRuntime>(Config, scene, [] { return false; });
        EXPECT_TRUE(application.Finish(light->BuildAsync({})));
        return light;
    }

    void Hit()
    {
        Cindrel::VoxelsContainer& object = *Objects[static_cast<std::size_t>(Dice.Range(0, 6))];
        const IVec3 size = object.Data.Size();
        const IVec3 at(Dice.Range(0, size.x - 8), Dice.Range(0, size.y - 8), Dice.Range(0, size.z - 8));
        // An inactive object is always brought back; an active one vanishes one time in five and
        // otherwise loses a box of 7 cells a side.
        if (!object.IsActive() || Dice.Value() < 0.2f)
            object.Object().SetActive(!object.IsActive());
        else
            Clear(object, at, at + IVec3(7));
    }

    Random Dice;
    std::shared_ptr<VoxelGIConfig> Config = std::make_shared<VoxelGIConfig>();
    std::vector<Cindrel::VoxelsContainer*> Objects;
};

TEST(VoxelGI, IsTheSameWhateverHappenedBefore)
{
    int compared = 0;
    for (unsigned seed = 1; seed < 8; seed++)
    {
        Village village(seed);
        // Odd seeds use a single worker and even ones as many as allowed, so the result must not
        // depend on how jobs are spread.
        Jobs::SetWorkerCount(seed % 2 ? 1 : Jobs::MaxWorkerCount());
        village.Config->MaxRayDistance = seed % 3 ? 3 : 16; // of short rays, few reach a change
        const auto light = village.Light();
        light->StartUpdates();
        for (int round = 0; round < 5; round++)
        {
            for (int hit = 0; hit <= round % 3; hit++)
                village.Hit();
            village.Run(12);
            const auto fresh = village.Light();
            const VoxelGIVolume &now = *light->Volume(), &wanted = *fresh->Volume();
            if (now.Grid.Min != wanted.Grid.Min || now.Grid.Size != wanted.Grid.Size)
                continue; // an object at the edge went
            EXPECT_TRUE(std::ranges::equal(now.Cells.Occupancy, wanted.Cells.Occupancy)) << round;
            EXPECT_TRUE(std::ranges::equal(now.Cells.Bricks, wanted.Cells.Bricks)) << round;
            EXPECT_TRUE(std::ranges::equal(now.Openness, wanted.Openness)) << round;
            EXPECT_TRUE(std::ranges::equal(now.Sun.Depth, wanted.Sun.Depth)) << round;
            int different = 0;
            for (std::size_t i = 0; i < now.Radiance.Packed0.size(); i++)
                different += now.Radiance.Packed0[i] != wanted.Radiance.Packed0[i];
            EXPECT_EQ(different, 0) << round;
            EXPECT_EQ(now.Radiance.Packed1, wanted.Radiance.Packed1) << round;
            // Two dark volumes would be equal as well, so there has to be some light in them.
            EXPECT_GT(now.Radiance.LitCount(), 100);
            EXPECT_GT(*(now.Radiance.Packed0.end() - 4), 0) << "the open air, far from everything";
            compared++;
        }
    }
    // Rounds with differing grids are skipped, so this makes sure that enough of the 35 were
    // really compared.
    EXPECT_GT(compared, 15);
}

/// As a level has it: whoever waits keeps the light alive.
Task<> Begin(std::shared_ptr<VoxelGIRuntime> light)
{
    const auto built = co_await UnlessCancelled(light->BuildAsync({}));
    if (built.value_or(false)) light->StartUpdates();
}

TEST(VoxelGI, LetsGoOfEverythingWheneverItEnds)
{
    // Taken before the first village exists, since blocks that others hold already must not count
    // as left behind.
    const std::int64_t blocks = NativeMemory::LiveBlocks();
    const int workers = Jobs::WorkerCount();
    const char* const wish = std::getenv("SEEDS"); // SEEDS=500 for a long run
    int finished = 0;
    // Stops at the first seed that fails, so the trace names the one to run again.
    for (int seed = 1; seed <= (wish ? std::atoi(wish) : 20) && !testing::Test::HasFailure(); seed++)
    {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Village village(static_cast<unsigned>(seed));
        Random& dice = village.Dice;
        village.Config->UseAllCoresWhileLoading = true;
        village.Config->LoadingBudget = village.Config->BackgroundBudget = 0.05f; // many frames long
        bool isHidden = false;
        std::shared_ptr<VoxelGIRuntime> light;
        std::weak_ptr<VoxelGIVolume> volume;
        Task<> start;
        for (int moment = 0; moment < 60; moment++)
        {
            // A reference to the entry in the list, not a copy: when case 5 destroys the object,
            // it also empties the entry, and later moments pass over it.
            Cindrel::VoxelsContainer*& object = village.Objects[static_cast<std::size_t>(dice.Range(0, 6))];
            switch (dice.Range(0, 9))
            {
            case 0:
                // Loading may use more workers, and Dispose has to give them back at once, even in
                // the middle of a build. That is checked before the next light can raise the
                // number again.
                if (light) light->Dispose();
                EXPECT_EQ(Jobs::WorkerCount(), workers);
                light = std::make_shared<VoxelGIRuntime>(village.Config, village.scene, [&] { return isHidden; });
                start = Begin(light);
                break;
            case 1:
                if (light) light->Dispose();
                light.reset();
                break;
            case 2:
                isHidden = !isHidden;
                break;
            case 3:
                if (light) light->IsPaused = !light->IsPaused;
                break;
            case 4:
                if (object) object->SetAsset(village.MakeModel(TestGrids::House(dice.Range(8, 30))));
                break;
            case 5:
                if (object && dice.Value() < 0.3f) Destroy(std::exchange(object, nullptr)->Object());
                break;
            default:
                if (object && object->Data.IsCreated() && object->Data.SizeX > 8)
                    VoxelWorld::Clear(*object, IVec3(1), IVec3(7));
            }
            village.Run(dice.Range(0, 4));
            // A weak pointer watches the newest volume without keeping it alive.
            if (light && light->Volume()) volume = light->Volume();
        }
        isHidden = false;
        // The wait has a limit because a light may still be paused here, so not every seed has to
        // finish.
        for (int i = 0; i < 2000 && light && !start.IsDone(); i++)
            village.Run(1);
        finished += light && start.IsDone();
        // The coroutine holds a pointer to the light as well, so it is dropped before the volume
        // is expected to go.
        start = {};
        if (light) light->Dispose();
        light.reset();
        village.Run(3);
        for (int i = 0; i < 1000 && !volume.expired(); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the last job holds it
        EXPECT_TRUE(volume.expired());
        EXPECT_EQ(Jobs::WorkerCount(), workers);
    }
    EXPECT_GT(finished, 5);
    for (int i = 0; i < 1000 && NativeMemory::LiveBlocks() != blocks; i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // the last jobs hold the last cells
    EXPECT_EQ(NativeMemory::LiveBlocks(), blocks);
}

} // namespace
