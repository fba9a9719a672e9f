/*
 * Checks mesh colliders as ground, as hulls and as moving shapes. Columns builds a terrain of
 * square columns from a height function, Rectangles turns its faces into a sealed Mesh, and the
 * tests hand that to a MeshCollider. The results are then held against something known: a plain
 * box of the same shape, a slow search, or figures worked out by hand. Random places come from
 * fixed seeds, so a failure can be repeated.
 */
#include "engine/core/Random.h"
#include "engine/jobs/MeshData.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
#include "tests/engine/physics/TestWorld.h"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

/// Rectangles in the manner of voxel walls: two neighbouring triangles each.
class Rectangles
{
public:
    /// Clockwise when seen from outside.
    void Add(Vec3 a, Vec3 b, Vec3 c, Vec3 d) { corners.insert(corners.end(), {a, b, c, d}); }

    // Each rectangle keeps four vertices of its own, even where neighbours share an edge, and
    // becomes the triangles 0 1 2 and 0 2 3. The second rectangle thus gets the indices 4 5 6 and
    // 4 6 7.
    std::shared_ptr<Mesh> Make() const
    {
        const int count = static_cast<int>(corners.size()) / 4;
        auto data = std::make_shared<MeshData>();
        data->Allocate(PositionVertex::Layout, 4 * count, 6 * count, IndexFormat::UInt32);
        Box bounds = Box::Nothing();
        for (int i = 0; i < 4 * count; i++)
        {
            data->Vertices<PositionVertex>()[i].Position = corners[i];
            bounds.Encapsulate(corners[i]);
        }
        for (int i = 0; i < count; i++)
            for (int k = 0; k < 6; k++)
                data->Indices<std::uint32_t>()[6 * i + k] = 4 * i + std::array{0, 1, 2, 0, 2, 3}[k];
        data->SetBounds(bounds);
        data->Seal();
        return std::make_shared<Mesh>("Rectangles", data);
    }

private:
    // Four in a row make one rectangle; Add is the only way in, so the number is a multiple of
    // four.
    std::vector<Vec3> corners;
};

/// The top and the sides of columns of random height, merged from random rectangles so that edges cross every way.
std::shared_ptr<Mesh> Columns(int size, float cell, const std::function<int(int x, int z)>& heightAt)
{
    Rectangles faces;
    // Everything outside the field has height 0, so the columns at the border get sides that reach
    // down to 0 and `heightAt` is never asked about a cell that does not exist.
    const auto height = [&](int x, int z) {
        return x < 0 || z < 0 || x >= size || z >= size ? 0.f : static_cast<float>(heightAt(x, z)) * cell;
    };
    for (int z = 0; z < size; z++)
        for (int x = 0; x < size; x++)
        {
            const float x0 = static_cast<float>(x) * cell, z0 = static_cast<float>(z) * cell, x1 = x0 + cell,
                        z1 = z0 + cell;
            const float top = height(x, z);
            faces.Add({x0, top, z0}, {x0, top, z1}, {x1, top, z1}, {x1, top, z0});
            // A side is made only by the higher of two neighbours and only for the part that
            // stands out. With heights 3 and 1 the higher column makes one rectangle from 1 to 3
            // and the lower one none, so no wall is there twice.
            if (const float low = height(x + 1, z); low < top)
                faces.Add({x1, low, z0}, {x1, top, z0}, {x1, top, z1}, {x1, low, z1});
            if (const float low = height(x - 1, z); low < top)
                faces.Add({x0, low, z1}, {x0, top, z1}, {x0, top, z0}, {x0, low, z0});
            if (const float low = height(x, z + 1); low < top)
                faces.Add({x1, low, z1}, {x1, top, z1}, {x0, top, z1}, {x0, low, z1});
            if (const float low = height(x, z - 1); low < top)
                faces.Add({x0, low, z0}, {x0, top, z0}, {x1, top, z0}, {x1, low, z0});
        }
    return faces.Make();
}

// Plays the same throw on a mesh of 3200 triangles on top and on a single box, and compares the
// paths step by step. A body that catches on the inner edges between triangles would fall behind
// or hop.
TEST(MeshGround, FeelsLikeOneFlatBox)
{
    struct Path
    {
        Vec3 Position;
        float Turn;
    };

    const auto play = [](bool onMesh, bool isBall, Vec3 velocity) {
        TestWorld ground;
        // Both grounds fill the same space: 40 cells of 0.5 make 20 m, and two cells of height
        // make 1 m, with the top at y = 0.
        if (onMesh)
            ground.Make({-10, -1, -10}).Add<MeshCollider>().SetMesh(Columns(40, 0.5f, [](int, int) { return 2; }));
        else
            ground.Make({0, -0.5f, 0}).Add<BoxCollider>().SetSize({20, 1, 20});
        // A throw with downward speed starts at 2 and lands on the ground; the others start at
        // rest height and slide or roll from the first step. At 4 m/s for 3 s the thing gets no
        // further than x = 6, still on the ground.
        RigidBody& thing = ground.Drop({-6, velocity.y < 0 ? 2.f : 0.5f, 0.13f}, isBall, 1);
        thing.SetVelocity(velocity);
        std::vector<Vec3> path;
        for (int i = 0; i < 150; i++)
        {
            ground.Run(0.02);
            path.push_back(thing.Position());
        }
        return path;
    };
    for (const bool isBall : {true, false})
        for (const Vec3 velocity : {Vec3(4, 0, 0.3f), Vec3(2, -1, 0.2f)})
        {
            const auto onMesh = play(true, isBall, velocity), onBox = play(false, isBall, velocity);
            float most = 0;
            for (std::size_t i = 0; i < onMesh.size(); i++)
                most = std::max(most, Distance(onMesh[i], onBox[i]));
            EXPECT_LT(most, 0.02f) << (isBall ? "ball" : "box") << " from " << velocity.x << ", end " << onMesh.back().x
                                   << " against " << onBox.back().x;
        }
}

TEST(MeshGround, LosesNoneOfManyPieces)
{
    TestWorld ground;
    const auto settings = std::make_shared<PhysicsSettings>();
    // Names layer 3 as apart from itself. Every odd piece goes there, so the pieces are a mixture
    // of those that meet one another and those that do not.
    settings->Apart.push_back({3, 3});
    Physics::Current().SetSettings(settings);
    const auto hills = [](int x, int z) {
        return 12 + static_cast<int>(std::lround(4 * std::sin(x * 0.3) + 3 * std::cos(z * 0.25)));
    };
    ground.Make({0, 0, 0}).Add<MeshCollider>().SetMesh(Columns(48, 0.25f, hills));
    Random random(3);
    std::vector<RigidBody*> pieces;
    for (int i = 0; i < 300; i++)
    {
        // The hills are at most 12 + 7 = 19 cells high, which is 4.75 m, so all pieces start above
        // them. They also start at least 2 m from the border of the 12 m field.
        const Vec3 place(2 + 8 * random.Value(), 6 + 6 * random.Value(), 2 + 8 * random.Value());
        pieces.push_back(&ground.Drop(place, false, 0.25f));
        if (i % 2) pieces.back()->Object().SetLayer(3);
    }
    ground.Run(6);
    for (std::size_t i = 0; i < pieces.size(); i++)
    {
        const Vec3 place = pieces[i]->Position();
        // The top of the column beneath the piece; a metre has 4 cells. A resting piece has its
        // middle about 0.125 above that, so one that is 0.1 below it has gone through the surface.
        const float under = 0.25f * static_cast<float>(hills(ToInt32(place.x * 4), ToInt32(place.z * 4)));
        EXPECT_GT(place.y, under - 0.1f) << i;
    }
}

// Terraces 2 to 2.75 m high with steps of one cell or more. The pieces are 1.3 apart and 0.3 in
// size, so each has to come to rest on edges and steps by itself, not against a neighbour.
TEST(MeshGround, LetsPiecesSleep)
{
    TestWorld ground;
    ground.Make({0, 0, 0}).Add<MeshCollider>().SetMesh(
        Columns(48, 0.25f, [](int x, int z) { return 8 + (x / 3 + z / 5) % 4; }));
    std::vector<RigidBody*> pieces;
    for (int i = 0; i < 64; i++)
        pieces.push_back(
            &ground.Drop({1 + 1.3f * static_cast<float>(i % 8), 6, 1 + 1.3f * static_cast<float>(i / 8)}, false, 0.3f));
    ground.Run(6);
    for (const RigidBody* piece : pieces)
        EXPECT_TRUE(piece->IsSleeping()) << piece->Position().x << " " << piece->Position().y << " "
                                         << piece->Position().z;
}

TEST(MeshGround, LetsHeapsSleep)
{
    TestWorld ground;
    // A bowl: the lowest cell, 0.25 m high, is in the middle at x = z = 5, and the ground rises
    // outwards. The pieces fall around that middle and gather in one heap, where one restless
    // piece could keep the others awake.
    ground.Make({0, 0, 0}).Add<MeshCollider>().SetMesh(
        Columns(40, 0.25f, [](int x, int z) { return 1 + (std::abs(x - 20) + std::abs(z - 20)) / 2; }));
    Random random(4);
    std::vector<RigidBody*> heap;
    for (int i = 0; i < 60; i++)
        heap.push_back(
            &ground.Drop({4 + 2 * random.Value(), 3 + 6 * random.Value(), 4 + 2 * random.Value()}, false, 0.4f));
    ground.Run(15);
    EXPECT_EQ(std::ranges::count_if(heap, &RigidBody::IsSleeping), 60);
}

// An open mesh is only a surface and has no inside to be pushed out of. It gets one when it counts
// as its convex hull, which it does if set convex, if it is a trigger or if forces move it.
TEST(MeshGround, HasNoWayOutUnlessItCountsAsItsHull)
{
    const std::pair<const char*, void (*)(MeshCollider& ground)> cases[] = {
        {"concave", nullptr},
        {"convex", [](MeshCollider& ground) { ground.SetConvex(true); }},
        {"trigger", [](MeshCollider& ground) { ground.SetTrigger(true); }},
        {"moved by forces", [](MeshCollider& ground) { ground.Object().Add<RigidBody>(); }},
    };
    for (const auto& [name, makeHull] : cases)
    {
        TestWorld world;
        MeshCollider& ground = world.Make({0, 0, 0}).Add<MeshCollider>();
        ground.SetMesh(Columns(4, 0.5f, [](int x, int) { return x == 1 ? 1 : 3; })); // 1.5 high, with a ditch
        const Collider& ball = *world.Drop({9, 9, 9}, true, 1).Get<Collider>();
        if (makeHull) makeHull(ground);
        // The ball is tested at the given pose, not where it was dropped. Its lowest point is at
        // 1.3 - 0.5 = 0.8 and the hull closes the ditch at 1.5, so the way out is 0.7 straight up.
        // The open mesh gives none, although the ball overlaps the walls of the ditch.
        const auto wayOut = Physics::Current().Overlap(ball, {{0.75f, 1.3f, 1}, {}}, ground, {});
        EXPECT_EQ(wayOut.has_value(), makeHull != nullptr) << name;
        if (!wayOut) continue;
        EXPECT_NEAR(wayOut->Depth, 0.7f, 1e-4) << name;
        EXPECT_NEAR(wayOut->Direction.y, 1, 1e-4) << name;
    }
}

TEST(MeshGround, MeetsWhatIsNoMeshWhenItMovesItself)
{
    TestWorld world;
    MeshCollider& lift = world.Make({0, 0, 0}).Add<MeshCollider>();
    lift.SetMesh(Columns(4, 0.5f, [](int, int) { return 2; })); // 1 high
    RigidBody& body = lift.Object().Add<RigidBody>();
    body.SetKinematic(true);
    const Collider& box = world.MakeBox({0.5f, 2.5f, 1}, {0.4f, 1, 0.4f});
    const Collider& ball = *world.Drop({1.5f, 4.5f, 1}, true, 1).Get<Collider>();
    // Lies from 3 to 4, right in the way of the sweep, and must not be listed: a mesh that moves
    // does not meet another mesh. That is why exactly two hits are expected.
    world.Make({0, 3, 0}).Add<MeshCollider>().SetMesh(lift.GetMesh());
    std::vector<Hit> hits;
    body.SweepAll({0, 1, 0}, 10, {}, hits);
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].Collider.Get(), &box);
    EXPECT_EQ(hits[1].Collider.Get(), &ball);
    // The lift's top is at 1, the underside of the box at 2 and that of the ball at 4, hence 1 and
    // 3. The normals point back at the lift, downwards.
    EXPECT_NEAR(hits[0].Distance, 1, 1e-3f);
    EXPECT_NEAR(hits[1].Distance, 3, 1e-3f);
    EXPECT_NEAR(hits[0].Normal.y, -1, 1e-3f);
    EXPECT_NEAR(hits[1].Point.y, 4, 1e-3f);
}

// Compares the sphere cast with a plain search that moves the sphere along in small steps and asks
// for the closest point each time.
TEST(MeshGround, IsSweptAsASlowSearchFindsIt)
{
    TestWorld ground;
    Random random(11);
    std::vector<int> heights(24 * 24);
    for (int& height : heights)
        height = random.Range(1, 7);
    const auto at = [&](int x, int z) { return x < 0 || z < 0 || x >= 24 || z >= 24 ? 0 : heights[x + 24 * z]; };
    MeshCollider& mesh = ground.Make({0, 0, 0}).Add<MeshCollider>();
    mesh.SetMesh(Columns(24, 0.25f, at));
    const Physics& physics = Physics::Current();
    int found = 0;
    for (int i = 0; i < 400; i++)
    {
        // Even a column of 7 cells ends at 1.75, and the lowest start less the largest radius is
        // 1.85, so no sphere begins in touch with the ground.
        const Vec3 from(1 + 4 * random.Value(), 2.3f + random.Value(), 1 + 4 * random.Value());
        const Vec3 way = random.OnUnitSphere();
        const float radius = 0.05f + 0.4f * random.Value();
        const auto hit = physics.SphereCast(from, radius, way, 3);
        // Steps of a millimetre until the nearest point of the surface is closer than the radius.
        float slow = -1;
        for (float moved = 0; moved < 3 && slow < 0; moved += 0.001f)
            if (Distance(mesh.ClosestPoint(from + way * moved), from + way * moved) < radius) slow = moved;
        // If either search finds nothing, the other must find nothing too, and there is no
        // distance to compare.
        if (slow < 0 || !hit)
        {
            EXPECT_EQ(hit.has_value(), slow >= 0) << i << " slow " << slow << " fast " << (hit ? hit->Distance : -1);
            continue;
        }
        found++;
        EXPECT_NEAR(hit->Distance, slow, 0.003f) << i;
    }
    // Many random ways lead up into the air; this makes sure that enough of them did hit for the
    // comparison to mean something.
    EXPECT_GT(found, 50);
}

TEST(Hulls, BalanceOnTheMiddleOfTheirVolume)
{
    TestWorld world;
    Rectangles corners;
    // Used just to hand over four points, the corners of a tetrahedron. The two triangles made
    // from them do not close it; the hull has to.
    corners.Add({1, 0, 0}, {5, 0, 0}, {1, 8, 0}, {1, 0, 4});
    MeshCollider& hull = world.Make({0, 5, 0}).Add<MeshCollider>();
    hull.SetConvex(true);
    hull.SetMesh(corners.Make());
    const RigidBody& body = hull.Object().Add<RigidBody>();
    // The middle of a tetrahedron's volume is the mean of its corners: x = (1 + 5 + 1 + 1) / 4 =
    // 2, y = 8 / 4 = 2, z = 4 / 4 = 1. The middle of its bounding box would be (3, 4, 2). The
    // centre is local, without the object's height of 5.
    EXPECT_LT(Distance(body.CenterOfMass(), {2, 2, 1}), 1e-4f);
    EXPECT_LT(Distance(hull.Bounds().Min, {1, 5, 0}), 0.1f);
    EXPECT_LT(Distance(hull.ClosestPoint({9, 5, 0}), {5, 5, 0}), 1e-4f);
}

} // namespace
