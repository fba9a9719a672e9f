/*
 * Checks digging and falling in voxel structures against simpler models, in cases made from seeds.
 * CutSolid builds one solid twice, whole and as turned blocks, sends equal hits at both and
 * compares counts and cells. SlowSupport works on its own copy of a linked structure: the second
 * test damages the real parts, repeats the damage on the copy, lets Solve drop what no support
 * reaches, and then demands equal cells. The seed drives shapes and shots, and a failure names it.
 * The loops end at the first failure, since later shots would build on sides that already differ.
 */
#include "tests/voxels/StructureWorld.h"
#include "voxels/damage/DamageKernels.h"

#include <array>
#include <gtest/gtest.h>
#include <map>

using namespace Cindrel;
using namespace Engine;

namespace
{

struct Random
{
    // The end itself never comes up: Below(3) gives 0, 1 or 2. It must be above zero, or the
    // modulo divides by zero, so a pick from a vector needs a vector that is not empty.
    int Below(int end) { return static_cast<int>(generator() % static_cast<unsigned>(end)); }

    // Both ends can come up: From(2, 6) adds Below(5), which is 0 to 4, to 2.
    int From(int least, int most) { return least + Below(most - least + 1); }

    std::mt19937 generator;
};

IVec3 ToCell(Vec3 place)
{
    return {ToInt32(RoundHalfEven(place.x)), ToInt32(RoundHalfEven(place.y)), ToInt32(RoundHalfEven(place.z))};
}

// Undoes an index in which x runs fastest, then y, then z. In a grid of 5 x 4 x 5, index 47 gives
// x = 47 % 5 = 2, y = 9 % 4 = 1 and z = 9 / 4 = 2.
IVec3 CellOf(const VoxelGrid& grid, int index)
{
    return {index % grid.SizeX, index / grid.SizeX % grid.SizeY, index / grid.SizeX / grid.SizeY};
}

// ---- Digging

/// A solid, and the same one cut into blocks that are stored as they come, turned and mirrored. No hit can tell them
/// apart. All places are eighths, so that nothing rounds.
struct CutSolid : StructureWorld
{
    // The blocks are put together at the origin and the whole stands at Aside, so the world place
    // of a block's cell is also its cell in the whole.
    explicit CutSolid(unsigned seed) : random{std::mt19937(seed)}
    {
        const VoxelGrid solid =
            seed % 3 ? TestGrids::House(18) : TestGrids::Noise(18, 14, 16, 0.8f, 3, random.generator);
        Whole = &MakeBreakable(solid);
        Whole->GetTransform().SetPosition(Aside);
        std::array<std::vector<int>, 3> cuts;
        for (int axis = 0; axis < 3; axis++)
        {
            // Up to two cuts are added between the ends. They may be equal: {0, 7, 7, 18} gives 0
            // to 7, 7 to 7 and 7 to 18, and AddBlock passes over the empty one. Sorting makes
            // neighbouring entries the two bounds of a block.
            cuts[axis] = {0, solid.Size()[axis]};
            for (int cut = random.Below(3); cut > 0; cut--)
                cuts[axis].push_back(random.From(1, solid.Size()[axis] - 1));
            std::ranges::sort(cuts[axis]);
        }
        for (std::size_t x = 1; x < cuts[0].size(); x++)
            for (std::size_t y = 1; y < cuts[1].size(); y++)
                for (std::size_t z = 1; z < cuts[2].size(); z++)
                    AddBlock(solid, {cuts[0][x - 1], cuts[1][y - 1], cuts[2][z - 1]},
                             {cuts[0][x], cuts[1][y], cuts[2][z]});
        Link(Graph);
        Run(5);
    }

    // Stores the cells from min up to, but without, end in a grid with axes of its own. Size and
    // position are worked back from the turn, so that the placed grid covers just this range
    // again.
    void AddBlock(const VoxelGrid& solid, IVec3 min, IVec3 end)
    {
        const IVec3 size = end - min;
        if (size.x == 0 || size.y == 0 || size.z == 0) return;
        // Quarter turns and a mirrored x keep the edges of cells on whole numbers; another angle
        // would leave cells that match none in the solid.
        const Vec3 turn = 90 * Vec3(IVec3(random.Below(4), random.Below(4), random.Below(4)));
        const Vec3 scale(random.Below(3) ? 1.f : -1.f, 1, 1);
        const Matrix4 turned = PlacementMatrix(Vec3(0), FromEuler(turn), scale);
        // The block's size as seen along the grid's own axes, with signs. A block of 4 x 2 x 6
        // turned once about y needs a grid of 6 x 2 x 4.
        const IVec3 far = ToCell(TransformPoint(Inverse(turned), Vec3(size)));
        const VoxelGrid grid(std::abs(far.x), std::abs(far.y), std::abs(far.z));
        // Turning about the origin can push the grid to the negative side. If the far corner lands
        // at (4, 2, -6), the position becomes min + (0, 0, 6), and the lowest corner is at min
        // again.
        const Vec3 corner = TransformPoint(turned, Vec3(grid.Size()));
        const Vec3 position = Vec3(min) - Min(Vec3(ToCell(corner)), Vec3(0));
        for (int i = 0; i < grid.NativeArray.Length(); i++)
        {
            // Middles are used because a corner, once turned or mirrored, may belong to the cell
            // next door.
            const Vec3 middle = position + TransformPoint(turned, Vec3(CellOf(grid, i)) + Vec3(0.5f));
            const IVec3 from = ToCell(middle - Vec3(0.5f));
            grid.NativeArray[i] = solid(from.x, from.y, from.z);
        }
        if (std::ranges::all_of(grid.NativeArray, [](std::uint32_t cell) { return cell == 0; })) return;
        DestructibleVoxels& part = AddPart(Graph, grid, position);
        part.GetTransform().SetLocalScale(scale);
        part.GetTransform().SetRotation(FromEuler(turn));
        // Only what a hit digs out may vanish here; cells that fall afterwards would blur the
        // comparison.
        part.CollapseHangingParts = false;
        Parts.push_back(&part);
    }

    // Hits one part chosen at random, then the whole with the same shape moved by Aside. Which
    // part is asked must not matter: the count reported for it has to cover the other blocks too.
    void Shoot()
    {
        // Eighths from one cell before the solid to one past it: for 18, From(-8, 152) / 8 gives
        // -1 to 19.
        const auto along = [&](int size) { return static_cast<float>(random.From(-8, 8 * size + 8)) / 8; };
        const Vec3 at(along(18), along(18), along(18));
        const float radius = static_cast<float>(random.From(4, 48)) / 8;
        VoxelDamageRequest hit{.Shape =
                                   DamageShape::Sphere(at, radius, radius * static_cast<float>(random.Below(8)) / 8)};
        if (random.Below(2)) hit.ColorFill = {{200, 30, 20, 255}, static_cast<float>(random.From(1, 32)) / 8};
        const auto cut =
            Parts[static_cast<std::size_t>(random.Below(static_cast<int>(Parts.size())))]->DamageAsync(hit);
        hit.Shape.WorldCenter += Aside;
        const VoxelDamageReport whole = Finish(Whole->DamageAsync(hit));
        EXPECT_EQ(Finish(cut).DirectRemovedVoxels, whole.DirectRemovedVoxels);
        Removed += whole.DirectRemovedVoxels;
    }

    // Finds the twin of each cell through the world place of its middle. Values are compared, not
    // just whether cells are filled, so a wrong colour shows too. A failed assert leaves only this
    // method, which is why the test asks HasFailure.
    void ExpectTheSame()
    {
        for (const DestructibleVoxels* part : Parts)
        {
            const VoxelGrid& grid = part->VoxelsContainer()->Data;
            for (int i = 0; i < grid.NativeArray.Length(); i++)
            {
                const Vec3 middle = part->GetTransform().ToWorldPoint(Vec3(CellOf(grid, i)) + Vec3(0.5f));
                const IVec3 at = ToCell(middle - Vec3(0.5f));
                ASSERT_EQ(grid.NativeArray[i], Whole->VoxelsContainer()->Data(at.x, at.y, at.z));
            }
        }
    }

    // Far enough that no sphere reaches both solids: a centre of at most 19 and a radius of at
    // most 6 end at 25, while those moved aside begin at 63 - 6 = 57.
    static constexpr Vec3 Aside{64, 0, 0};
    Random random;
    DestructibleVoxels* Whole = nullptr;
    VoxelAttachmentGraph& Graph = MakeGraph();
    std::vector<DestructibleVoxels*> Parts;
    int Removed = 0;
};

TEST(RandomStructure, IsDugAsIfItWereOneObject)
{
    int removed = 0;
    for (unsigned seed = 1; seed <= 40 && !testing::Test::HasFailure(); seed++)
    {
        SCOPED_TRACE(seed);
        CutSolid solid(seed);
        for (int shot = 0; shot < 8 && !testing::Test::HasFailure(); shot++)
        {
            solid.Shoot();
            solid.ExpectTheSame();
        }
        removed += solid.Removed;
    }
    // Without this the test would also pass if the shots dug nothing.
    EXPECT_GT(removed, 10000);
}

// ---- Falling

/// Finds out cell by cell what stands, as the rules are told.
class SlowSupport
{
public:
    struct Part
    {
        DestructibleVoxels* Object;
        // Cells that are not created mean that the part fell as a whole; a created grid of zeros
        // is one that was dug empty.
        VoxelGrid Cells, AtFirst; // now, and before the first damage
        // A failed part neither holds itself nor passes support on. The mark lasts until the next
        // Solve.
        bool HasFailed = false;
    };

    SlowSupport(const VoxelAttachmentGraph& graph, std::vector<Part>& parts) : graph(graph), parts(parts) {}

    // Spreads support, marks the parts that must let go, and spreads again without them, because
    // their loss can take away what held others. Marks are only added during a run, so it ends, at
    // the latest when no part is left to mark. Cells are removed only after that.
    void Solve()
    {
        for (Part& part : parts)
            part.HasFailed = false;
        for (bool hasChanged = true; hasChanged;)
        {
            Spread();
            hasChanged = FailByLinks();
            for (Part& part : parts)
            {
                // A grid has 5 x 4 x 5 = 100 cells, so 100 less the empty ones is what was filled
                // at first. Other grid sizes would need another number here.
                const int first = 100 - static_cast<int>(std::ranges::count(part.AtFirst.NativeArray, 0u));
                const float percent = part.Object->RemainingVoxelsCollapseThresholdPercent();
                const int held = HeldCells(part);
                // With no cell held there is nothing left to mark: LetFall drops the part's loose
                // cells anyway.
                if (part.HasFailed || !part.Object->CollapseHangingParts || held == 0) continue;
                // Reaching the limit is enough to fail. With 70 cells at first and 60 percent the
                // limit is 42, so 42 held cells fail and 43 stay. At 0 percent a single held cell
                // is enough.
                if (held > std::floor(percent * static_cast<float>(first) / 100)) continue;
                part.HasFailed = hasChanged = true;
            }
        }
        for (Part& part : parts)
            if (part.Cells.IsCreated()) LetFall(part);
    }

private:
    using Place = std::pair<int, int>; // part and cell

    bool IsSupport(const Part& part, IVec3 cell) const
    {
        return part.Object->SupportFaces() == VoxelSupportFaces::NegativeY && cell.y == 0; // the first layer is full
    }

    // Visits filled cells that share a face or an edge, up to 18 of them. A step of (1, 1, 0)
    // counts 2 and is taken, (1, 1, 1) counts 3 and is not. The cell itself is visited too, which
    // does no harm, as reach takes a place only once.
    template <class Visit>
    void ForNeighbours(const VoxelGrid& grid, IVec3 cell, Visit visit) const
    {
        for (int z = -1; z <= 1; z++)
            for (int y = -1; y <= 1; y++)
                for (int x = -1; x <= 1; x++)
                {
                    const IVec3 next = cell + IVec3(x, y, z);
                    const int away = std::abs(x) + std::abs(y) + std::abs(z);
                    if (away > 2 || !grid.IsCoordsValid(next.x, next.y, next.z)) continue;
                    if (grid(next.x, next.y, next.z)) visit(grid.CoordToIndex(next.x, next.y, next.z));
                }
    }

    // Visits just the contacts whose cells are both still filled, so a link weakens as either side
    // is dug. The parts must stand in the vector in the order of their ids, which start at 1.
    template <class Visit>
    void ForContacts(const VoxelAttachmentLink& link, Visit visit) const
    {
        const int a = link.NodeAId() - 1, b = link.NodeBId() - 1; // ids follow each other here
        const VoxelGrid &gridA = parts[a].Cells, &gridB = parts[b].Cells;
        if (!gridA.IsCreated() || !gridB.IsCreated()) return;
        for (const auto& [cellA, cellB] : link.Contacts())
            if (gridA(cellA.x, cellA.y, cellA.z) && gridB(cellB.x, cellB.y, cellB.z))
                visit(Place(a, gridA.CoordToIndex(cellA.x, cellA.y, cellA.z)),
                      Place(b, gridB.CoordToIndex(cellB.x, cellB.y, cellB.z)));
    }

    // Floods from the filled support cells, through neighbours within a part and over contacts
    // between parts, until no new place is reached.
    void Spread()
    {
        using enum VoxelAttachmentRequirements;
        std::multimap<Place, Place> across;
        for (const VoxelAttachmentLink& link : graph.Links())
            ForContacts(link, [&](Place a, Place b) {
                // Support runs only towards the side that requires the other. With RequiredForA, B
                // can hold A but A cannot hold B; otherwise A would seem to carry the part it
                // hangs on.
                if (link.Requirements() != RequiredForA) across.emplace(a, b);
                if (link.Requirements() != RequiredForB) across.emplace(b, a);
            });
        held.clear();
        std::vector<Place> reached;
        const auto reach = [&](Place place) {
            if (!parts[place.first].HasFailed && held.insert(place).second) reached.push_back(place);
        };
        for (int i = 0; i < static_cast<int>(parts.size()); i++)
            for (int cell = 0; cell < parts[i].Cells.NativeArray.Length(); cell++)
                if (parts[i].Cells.NativeArray[cell] && IsSupport(parts[i], CellOf(parts[i].Cells, cell)))
                    reach({i, cell});
        while (!reached.empty())
        {
            const Place place = reached.back();
            reached.pop_back();
            const VoxelGrid& grid = parts[place.first].Cells;
            ForNeighbours(grid, CellOf(grid, place.second), [&](int cell) { reach({place.first, cell}); });
            const auto [begin, end] = across.equal_range(place);
            for (auto next = begin; next != end; ++next)
                reach(next->second);
        }
    }

    // Marks a part when a link that it requires has no contact left with a held cell on the other
    // side. It reads the result of the last Spread, so marks made here show their effect on others
    // only in the next pass.
    bool FailByLinks()
    {
        bool hasFailed = false;
        for (const VoxelAttachmentLink& link : graph.Links())
        {
            bool holdsA = false, holdsB = false;
            ForContacts(link, [&](Place a, Place b) {
                holdsA |= held.contains(b);
                holdsB |= held.contains(a);
            });
            const auto check = [&](int id, VoxelAttachmentRequirements requirement, bool holds) {
                Part& part = parts[id - 1];
                if (!Has(link.Requirements(), requirement) || holds || part.HasFailed || !part.Cells.IsCreated())
                    return;
                part.HasFailed = hasFailed = true;
            };
            check(link.NodeAId(), VoxelAttachmentRequirements::RequiredForA, holdsA);
            check(link.NodeBId(), VoxelAttachmentRequirements::RequiredForB, holdsB);
        }
        return hasFailed;
    }

    // The part's index comes from its address, so it must be an element of parts and not a copy.
    bool IsHeld(const Part& part, int cell) const
    {
        return !part.HasFailed && held.contains({static_cast<int>(&part - parts.data()), cell});
    }

    int HeldCells(const Part& part) const
    {
        int count = 0;
        for (int cell = 0; cell < part.Cells.NativeArray.Length(); cell++)
            count += IsHeld(part, cell);
        return count;
    }

    // Clears the filled cells that are not held, except protected support.
    void LetFall(Part& part) const
    {
        if (!part.Object->CollapseHangingParts) return;
        bool keepsAny = false, losesAny = false;
        for (int cell = 0; cell < part.Cells.NativeArray.Length(); cell++)
        {
            std::uint32_t& voxel = part.Cells.NativeArray[cell];
            const bool isSpared =
                part.Object->ProtectSupportFromCollapse() && IsSupport(part, CellOf(part.Cells, cell));
            // Must be read before the voxel is cleared. Cells that were already empty do not count
            // as lost.
            losesAny |= voxel && !IsHeld(part, cell);
            if (!IsHeld(part, cell) && !isSpared) voxel = 0;
            keepsAny |= voxel != 0;
        }
        // Only a part that loses its last cells by falling gives up its grid; one dug empty before
        // keeps it.
        if (losesAny && !keepsAny) part.Cells = {};
    }

    const VoxelAttachmentGraph& graph;
    std::vector<Part>& parts;
    std::set<Place> held;
};

TEST(RandomStructure, KeepsWhatASlowSearchFindsHeld)
{
    using enum VoxelAttachmentRequirements;
    int fallen = 0, wholes = 0;
    for (unsigned seed = 1; seed <= 150 && !testing::Test::HasFailure(); seed++)
    {
        SCOPED_TRACE(seed);
        Random random{std::mt19937(seed)};
        StructureWorld world;
        VoxelAttachmentGraph& graph = world.MakeGraph();
        std::vector<SlowSupport::Part> parts;
        for (int i = random.From(2, 6); i > 0; i--)
        {
            const VoxelGrid grid = TestGrids::Noise(5, 4, 5, 0.55f, 2, random.generator);
            for (int x = 0; x < 5; x++)
                for (int z = 0; z < 5; z++)
                    grid(x, 0, z) = TestGrids::Tone(0);
            // Parts are stacked two abreast, so that their sides touch: the fourth, with place 3,
            // stands at (5, 4, 0).
            const int place = static_cast<int>(parts.size());
            DestructibleVoxels& part = world.AddPart(graph, grid, Vec3(IVec3(5 * (place % 2), 4 * (place / 2), 0)));
            // The first part always has support; about a quarter of the others get it as well.
            if (place == 0 || random.Below(4) == 0) part.SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
            part.CollapseHangingParts = random.Below(6) > 0;
            if (random.Below(4) == 0) part.SetDestroySupportVoxels(VoxelSupportDestructionFlags::OnDamage);
            part.SetRemainingVoxelsCollapseThresholdPercent(random.Below(3) ? 0 : 60);
            // The copy is dug and collapsed by the slow side, while AtFirst must stay as built for
            // the threshold.
            parts.push_back({&part, grid.Copy(), grid});
        }
        world.Link(graph, [&](int, int) {
            // None stands twice in the list, so about two links in five require nothing.
            return std::array{None, None, RequiredForA, RequiredForB, VoxelAttachmentRequirements(3)}[random.Below(5)];
        });
        world.Run(5);
        int atFirst = 0, gone = 0;
        for (const SlowSupport::Part& part : parts)
            atFirst += part.Object->VoxelsContainer()->VoxelsCount();
        for (int shot = 0; shot < 6 && !testing::Test::HasFailure(); shot++)
        {
            SlowSupport::Part& target = parts[static_cast<std::size_t>(random.Below(static_cast<int>(parts.size())))];
            if (!target.Cells.IsCreated()) continue;
            const IVec3 at(random.Below(5), random.Below(4), random.Below(5));
            const Vec3 place = target.Object->GetTransform().ToWorldPoint(Vec3(at) + Vec3(0.5f));
            const float radius = static_cast<float>(random.From(1, 2));
            const VoxelDamageReport report = world.Finish(target.Object->DamageAsync(world.Hit(place, radius)));
            const NativeList<RemovedVoxel> removed(0);
            // Runs the damage directly on the slow side's cells. The parts are not turned, so the
            // cell and radius match the world hit above.
            DamageVoxelsJob{static_cast<int>(radius), at, target.Cells, removed, {}}.Execute();
            ASSERT_EQ(report.DirectRemovedVoxels, removed.Length());
            const bool canFall = std::ranges::any_of(
                parts, [](const auto& part) { return part.Cells.IsCreated() && part.Object->CollapseHangingParts; });
            // Noise can leave cells hanging from the start. They stay until a shot removes
            // something, so a shot without effect must not start the search.
            if (removed.Length() > 0 && canFall) SlowSupport(graph, parts).Solve();
            fallen += report.BatchCollapsedVoxels;
            gone += report.DirectRemovedVoxels + report.BatchCollapsedVoxels;
            int cells = 0;
            for (const SlowSupport::Part& part : parts)
            {
                const VoxelGrid& grid = part.Object->VoxelsContainer()->Data;
                ASSERT_EQ(grid.IsCreated(), part.Cells.IsCreated()) << shot << part.Object->Name();
                ASSERT_TRUE(std::ranges::equal(grid.NativeArray, part.Cells.NativeArray)) << shot;
                // Counts again after each later shot that is carried out, so the total is not a
                // number of different parts.
                wholes += !grid.IsCreated();
                cells += part.Object->VoxelsContainer()->VoxelsCount();
            }
            // No cell may be lost or counted twice: those left and those reported gone add up to
            // the start.
            EXPECT_EQ(cells + gone, atFirst);
        }
    }
    EXPECT_GT(fallen, 1000);
    EXPECT_GT(wholes, 100);
}

} // namespace
