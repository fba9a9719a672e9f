/*
 * Checks the arithmetic behind debris: which way pieces fly, what mass, force and spin they start
 * with, how many particles stand for the removed cells, and how cells are grouped into lumps. Most
 * tests walk through a table of inputs with results worked out by hand. Where chance plays a part,
 * it is taken out by ranges of no width, fed with known draws, or held against bounds over many
 * tries. Launch supplies a real source object, because the motion also depends on its scale and
 * velocity.
 */
#include "engine/core/Errors.h"
#include "engine/scene/Transform.h"
#include "tests/voxels/DamageWorld.h"
#include "voxels/effects/FragmentClustering.h"
#include "voxels/effects/PhysicalFragmentMotion.h"
#include "voxels/effects/VoxelParticleCells.h"
#include "voxels/effects/VoxelScatter.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

#include <gtest/gtest.h>
#include <set>

using namespace Cindrel;
using namespace Engine;

namespace
{

constexpr Vec3 Up = Axis::Up, Right = Axis::Right, Ahead = Axis::Forward;

std::shared_ptr<VoxelScatterProfileDefinition> MakeProfile(VoxelScatterMode mode, VoxelScatterConeAxis axis,
                                                           float angle, float jitter)
{
    const auto profile = std::make_shared<VoxelScatterProfileDefinition>();
    profile->Mode = mode;
    profile->ConeAxis = axis;
    profile->ConeHalfAngle = angle;
    profile->DirectionJitter = jitter;
    return profile;
}

TEST(VoxelScatter, LeadsAwayFromTheHit)
{
    using enum VoxelScatterMode;
    using enum VoxelScatterConeAxis;
    // Sine and cosine of 45 degrees, the parts of a unit vector on the rim of such a cone.
    const float slanted = std::sqrt(0.5f);

    struct Case
    {
        VoxelScatterMode Mode;
        VoxelScatterConeAxis Axis;
        float Angle;
        Vec3 Normal, Direction, Place, Expected;
    };

    // The hit is at the origin with radius 1. For the cone of 90 degrees the start is (0, -1, 0),
    // so the place (1, -1, 0) lies straight to the right, just on the rim. The normal of length 3
    // must still give a direction of length 1.
    for (const auto& [mode, axis, angle, normal, direction, place, expected] : std::initializer_list<Case>{
             {Radial, WorldNormal, 35, Right, Ahead, {0, 2, 0}, Up},
             {Radial, WorldNormal, 35, Right * 3, Ahead, {}, Right},                // the hit itself: along the axis
             {Radial, WorldDirection, 35, Right, {}, {}, Right},                    // no direction: the normal
             {Radial, WorldNormal, 35, {}, {}, {}, Up},                             // neither
             {Cone, WorldNormal, 0, Right, Ahead, {0, 2, 0}, Right},                // no width
             {Cone, WorldDirection, 45, Right, Ahead, {0, 0, 5}, Ahead},            // in the middle
             {Cone, WorldNormal, 45, Up, Ahead, {9, -9, 0}, {slanted, slanted, 0}}, // behind: on the rim
             {Cone, WorldNormal, 90, Up, Ahead, {1, -1, 0}, Right},                 // begins a radius behind the hit
             {Cone, WorldNormal, 120, Up, Ahead, {1, -1, 0}, Right},                // more than half a ball is no cone
         })
    {
        // The negative jitter has to count as none, or the directions would not match so closely.
        const DamageImpact impact({}, normal, direction, 1);
        const VoxelScatter scatter(*MakeProfile(mode, axis, angle, -5), impact, DamageShape::Sphere({}, 1));
        const Vec3 found = scatter.DirectionAt(place);
        EXPECT_LT(Distance(found, expected), 1e-4f) << found.x << " " << found.y << " " << found.z;
    }
}

TEST(VoxelScatter, StraysAsFarAsTheJitterAndNeverOutOfTheCone)
{
    const VoxelWorld world;
    const DamageImpact impact({}, Up, {}, 1);
    const DamageShape shape = DamageShape::Sphere({}, 1);
    // Without jitter the direction at Right is Right itself, so the angle to it is the straying
    // alone.
    const VoxelScatter free(*MakeProfile(VoxelScatterMode::Radial, {}, 0, 30), impact, shape);
    // The place is at the side of the ball, where a jitter of 30 degrees could lead out of the
    // cone of 40 if it were not held back.
    const VoxelScatter cone(*MakeProfile(VoxelScatterMode::Cone, {}, 40, 30), impact, shape);
    float widest = 0;
    for (int i = 0; i < 2000; i++)
    {
        widest = std::max(widest, Angle(free.DirectionAt(Right), Right));
        EXPECT_LT(Angle(cone.DirectionAt(Right), Up), 40.1f);
    }
    // Fails both when the jitter goes too far and when 2,000 draws never come near its limit.
    EXPECT_NEAR(widest, 30, 1);
}

// ---- What a piece starts with

struct Launch : DamageWorld
{
    FragmentLaunchData Resolve(VoxelRemovalReason reason, Vec3 scale = Vec3(1), int cells = 3)
    {
        // The scale is set before resolving, since the mass by density depends on it.
        Source.GetTransform().SetLocalScale(scale);
        // The impact has strength 10 and points up. Pivot is empty unless a test sets it.
        const VoxelDestructionEffectContext context(Source, DamageShape::Sphere({}, 1), {{}, Up, {}, 10}, nullptr,
                                                    reason, 1, 1, Pivot);
        std::vector<RemovedVoxel> row;
        for (int x = 0; x < cells; x++)
            row.push_back({x, 0, 0, TestGrids::Tone(0)});
        return PhysicalFragmentMotionResolver::Resolve(Profile, context, RemovedVoxelReductions::Summarize(row));
    }

    Launch()
    {
        // A cone without width sends everything exactly along the normal, and ranges with equal
        // ends leave nothing to chance, so forces can be compared exactly.
        Profile.DefaultScatterProfile = MakeProfile(VoxelScatterMode::Cone, VoxelScatterConeAxis::WorldNormal, 0, 0);
        Profile.MagnitudeMultiplierRange = {2, 2};
        Profile.AngularSpeedRange = {0, 0};
    }

    DestructibleVoxels& Source = MakeBreakable(TestGrids::House(6));
    PhysicalFragmentMotionProfileDefinition Profile;
    std::optional<Vec3> Pivot;
};

TEST(PhysicalFragmentMotion, WeighsPieces)
{
    using enum PhysicalFragmentMassMode;
    Launch launch;
    PhysicalFragmentMotionProfileDefinition& profile = launch.Profile;

    struct Case
    {
        PhysicalFragmentMassMode Mode;
        float Value, MaxMass, Mass;
    };

    // Density: 3 cells * 2 * 2 * 2 * 1000 = 24000. A MaxMass of 0 sets no limit. The least mass is
    // 0.001, which wins over a smaller maximum and also replaces infinite or negative results.
    // MassPerVoxel ignores the scale: 3 * 2 = 6.
    for (const auto& [mode, value, maxMass, mass] : std::initializer_list<Case>{
             {Density, 1000, 0, 24000}, // of 3 cells, twice as large each way
             {Density, 1000, 500, 500},
             {Density, 1000, 0.0001f, 0.001f},
             {Density, std::numeric_limits<float>::infinity(), 0, 0.001f},
             {MassPerVoxel, 2, 0, 6},
             {MassPerVoxel, -2, 0, 0.001f},
             {Fixed, 7, 0, 7},
         })
    {
        profile.MassMode = mode;
        // All three get the same value, so only the mode decides which formula is used.
        profile.Density = profile.MassPerVoxel = profile.FixedMass = value;
        profile.MaxMass = maxMass;
        EXPECT_FLOAT_EQ(launch.Resolve(VoxelRemovalReason::DirectDamage, Vec3(2)).Mass, mass);
    }
}

TEST(PhysicalFragmentMotion, ThrowsWhatIsHitAndTipsWhatFalls)
{
    Launch launch;
    PhysicalFragmentMotionProfileDefinition& profile = launch.Profile;
    profile.MassMode = PhysicalFragmentMassMode::Fixed;
    profile.FixedMass = 4;

    struct Case
    {
        PhysicalFragmentForceMode Mode;
        float MassInfluence, Force;
    };

    // Strength 10 times the multiplier 2 gives 20. An impulse is also multiplied by the mass 4 to
    // the power of the influence: 4^0.5 = 2 gives 40, and 4^1 = 4 gives 80, as influence ends at
    // 1. A velocity change leaves the mass out.
    for (const auto& [mode, influence, force] : std::initializer_list<Case>{
             {PhysicalFragmentForceMode::Impulse, 0, 20},
             {PhysicalFragmentForceMode::Impulse, 0.5f, 40},
             {PhysicalFragmentForceMode::Impulse, 2, 80}, // as 1
             {PhysicalFragmentForceMode::VelocityChange, 0.5f, 20},
         })
    {
        profile.ForceMode = mode;
        profile.MassInfluence = influence;
        EXPECT_EQ(launch.Resolve(VoxelRemovalReason::DirectDamage).Force, Up * force);
    }

    // The middle of the cells is at (1.5, 0.5, 0.5).
    profile.CollapseAngularSpeedRange = {0.5f, 0.5f};
    // The middle is 1.5 to the right of the pivot, so the piece tips over to the right, which is a
    // negative turn about the forward axis.
    launch.Pivot = {0, 0, 0.5f};
    const FragmentLaunchData falling = launch.Resolve(VoxelRemovalReason::DetachedIsland);
    // What merely falls was not hit, so it gets no force.
    EXPECT_EQ(falling.Force, Vec3());
    EXPECT_EQ(falling.AngularVelocity, Ahead * -0.5f);
    // With the middle straight above the pivot there is no side to tip to. The spin has to be zero
    // and not the result of normalizing a zero vector.
    launch.Pivot = {1.5f, 0, 0.5f}; // right below
    EXPECT_EQ(launch.Resolve(VoxelRemovalReason::DetachedIsland).AngularVelocity, Vec3());

    // Added only now, so that the cases before ran with a source that has no body to pass on its
    // motion.
    auto& body = launch.Source.Object().Add<RigidBody>();
    body.SetVelocity({1, 2, 3});
    profile.SourceMotionMultiplier = 0.5f;
    EXPECT_EQ(launch.Resolve(VoxelRemovalReason::DetachedIsland).LinearVelocity, Vec3(0.5f, 1, 1.5f));
}

TEST(PhysicalFragmentMotion, TakesRangesInAnyOrder)
{
    Random random(1);
    const Subscription use = Random::MakeCurrent(random);
    // Feeds the next draw: the ends 5 and 1 are swapped, and 1 + 0.25 * 4 = 2.
    random.Feed({0.25});
    EXPECT_FLOAT_EQ(PhysicalFragmentMotionResolver::ResolveRange({5, 1}), 2);
    // The first value, 0.5, is still there for the last call, so the two before it drew nothing.
    // Ends below zero are raised to zero: -3 to -1 gives 0, and -4 to 4 becomes 0 to 4, whose half
    // is 2.
    random.Feed({0.5, 0.25});
    EXPECT_EQ(PhysicalFragmentMotionResolver::ResolveRange({3, 3}), 3); // draws nothing,
    EXPECT_EQ(PhysicalFragmentMotionResolver::ResolveRange({-3, -1}), 0);
    EXPECT_FLOAT_EQ(PhysicalFragmentMotionResolver::ResolveRange({-4, 4}), 2);
}

// ---- What stands for removed cells

std::vector<RemovedVoxel> MakeRow(int length)
{
    // Red holds the index of the cell, so a particle shows which cell it came from. This works for
    // up to 256 cells.
    std::vector<RemovedVoxel> row;
    for (int x = 0; x < length; x++)
        row.push_back({x, 0, 0, MakeVoxel({static_cast<std::uint8_t>(x), 0, 0})});
    return row;
}

TEST(VoxelParticleCells, AreWorthAsMuchAsTheCells)
{
    struct Case
    {
        int Cells;
        Vec3 Edge;
        int Stride, Count;
    };

    // Particles have an edge of 0.1 and make up for the volume: 5 cells of 0.2 give 5 * 8 = 40, 8
    // cells of 0.25 give 8 * 15.625 = 125. Parts of a particle are rounded up, except for a tiny
    // rounding error, so a lone small cell still gets one. A stride of 7 leaves 40 / 7, rounded up
    // to 6. A count too large for an int stops at its maximum.
    for (const auto& [cells, edge, stride, count] : std::initializer_list<Case>{
             {5, Vec3(0.2f), 1, 40},
             {8, Vec3(0.25f), 1, 125},
             {1, Vec3(0.05f), 1, 1},
             {16, Vec3(0.05f), 1, 2},
             {1, {0.2f, 0.1f, 0.3f}, 1, 6},
             {1, {0.2000001f, 0.1f, 0.1f}, 1, 2}, // a rounding error
             {1, {0.2000100f, 0.1f, 0.1f}, 1, 3}, // more than that
             {5, Vec3(0.2f), 7, 6},
             {0, Vec3(0.2f), 1, 0},
             {1, Vec3(1e9f), 1, std::numeric_limits<int>::max()},
         })
    {
        const std::vector<RemovedVoxel> row = MakeRow(cells);
        EXPECT_EQ(VoxelParticleCells(row, PlacementMatrix({}, {}, edge), stride, 0.1f).Count(), count);
    }
    const std::vector<RemovedVoxel> row = MakeRow(10);
    // Without a particle size there is one particle per cell. Stride 3 takes cells 0, 3, 6 and 9;
    // the last has its middle at x = 1 + 9.5 * 2 = 20.
    const VoxelParticleCells plain(row, PlacementMatrix({1, 0, 0}, {}, {2, 3, 4}), 3);
    EXPECT_EQ(plain.Count(), 4);
    EXPECT_EQ(plain.Size(), Vec3(2, 3, 4));
    EXPECT_EQ(plain[3].Position, Vec3(20, 1.5f, 2));
    EXPECT_EQ(plain[3].Color.r, 9);
    // An edge that is not a number must be refused, since no count can come of it.
    EXPECT_THROW(VoxelParticleCells(row, PlacementMatrix({}, {}, Vec3(std::nanf(""))), 1, 0.1f), InvalidOperationError);
}

TEST(VoxelParticleCells, FillTheirCells)
{
    const std::vector<RemovedVoxel> row = MakeRow(2);
    // Moved, turned and scaled, so that a mistake in any part of the placement shows.
    const Matrix4 place = PlacementMatrix({5, 5, 5}, AngleAxis(90, Up), Vec3(0.2f));
    const VoxelParticleCells cells(row, place, 1, 0.1f);
    ASSERT_EQ(cells.Count(), 16);
    const Matrix4 back = Inverse(place);
    std::set<std::tuple<int, int, int>> slots; // of half a cell each
    for (int i = 0; i < cells.Count(); i++)
    {
        const auto [position, color] = cells[i];
        // Back in units of cells, particle middles lie at 0.25, 0.75, 1.25 and so on. Doubling and
        // taking off a half makes whole numbers of them: 1.25 becomes 2.
        const Vec3 slot = TransformPoint(back, position) * 2 - Vec3(0.5f);
        // The first eight particles belong to cell 0, the next eight to cell 1.
        EXPECT_EQ(color.r, i / 8);
        slots.emplace(std::lround(slot.x), std::lround(slot.y), std::lround(slot.z));
        EXPECT_LT(Distance(slot, {std::round(slot.x), std::round(slot.y), std::round(slot.z)}), 1e-3f);
    }
    // Sixteen different slots, from (0, 0, 0) to (3, 1, 1) in sorted order, fit two full cells of
    // 2 * 2 * 2.
    EXPECT_EQ(slots.size(), 16u);
    EXPECT_EQ(*slots.begin(), std::tuple(0, 0, 0));
    EXPECT_EQ(*slots.rbegin(), std::tuple(3, 1, 1));
}

// ---- Lumps

TEST(FragmentClustering, MakesConnectedLumpsOfAllCells)
{
    const VoxelWorld world;
    // A fixed seed, so that a failing round can be repeated.
    std::mt19937 random(7);
    for (std::uint32_t seed = 1; seed <= 60; seed++)
    {
        std::vector<RemovedVoxel> cells;
        // A box of 10 * 10 * 6 cells, with x from -3 so that negative coordinates occur. The share
        // of filled cells grows from 21 to 80 percent, from loose crumbs to nearly one body.
        for (int i = 0; i < 600; i++)
            if (random() % 100 < 20 + seed) cells.push_back({i % 10 - 3, i / 10 % 10, i / 100, TestGrids::Tone(i)});
        // The least can be larger than the most, and the most can be 0, which has to work like 1.
        const int least = static_cast<int>(random() % 4), most = static_cast<int>(random() % 20);
        int count = 0, whole = 0;
        std::set<std::tuple<int, int, int>> seen;
        for (const RemovedVoxelBuffer lump : FragmentClustering::Current().Split(cells, least, most, seed))
        {
            count += static_cast<int>(lump.size());
            EXPECT_LE(lump.size(), static_cast<std::size_t>(std::max(most, 1)));
            // Cells without enough neighbours cannot reach the least size, so it is only asked
            // that some lumps do.
            whole += lump.size() >= static_cast<std::size_t>(std::min(least, most));
            for (std::size_t i = 0; i < lump.size(); i++)
            {
                EXPECT_TRUE(seen.emplace(lump[i].X, lump[i].Y, lump[i].Z).second);
                // Each cell after the first must share a face with an earlier one of its lump,
                // which proves that the lump is connected.
                EXPECT_TRUE(i == 0 || std::ranges::any_of(lump.first(i), [&](const RemovedVoxel& other) {
                                const IVec3 way = other.Position() - lump[i].Position();
                                return std::abs(way.x) + std::abs(way.y) + std::abs(way.z) == 1;
                            }));
            }
        }
        // As no cell came twice, an equal count means that none was left out.
        EXPECT_EQ(count, static_cast<int>(cells.size()));
        EXPECT_GT(whole, 0);
    }
}

} // namespace
