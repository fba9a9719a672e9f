/*
 * Plays a small physics scene twice without display and compares the two reports, then plays it
 * once more offscreen to save pictures. Play makes the Application first and the Yard within it;
 * the Yard's constructor builds the scenery and collects the falling bodies, Run steps the
 * application, and Report boils the positions down to one line with a checksum. The order in which
 * the Yard draws random numbers and adds bodies is part of the result: the checksum takes the
 * bodies in that order, and the last of them is read as the shot.
 */
#include "engine/core/Random.h"
#include "engine/host/Program.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Contact.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/DebugDraw.h"
#include "tools/gallery/Stage.h"
#include "voxels/grid/Voxel.h"
#include "voxels/mesh/VoxelMeshGenerationJob.h"

#include <bit>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <string>

using namespace Engine;

namespace
{

// World units per voxel; with 64 voxels a side the yard spans 16 by 16 units.
constexpr float Cell = 0.25f;
constexpr int Size = 64;

// Height of a column in voxels. The waves add at most 9 either way, so it stays within 5 and 23,
// below the grid's 32. At (0, 0) it is 14 + 4 = 18 voxels, or 4.5 units.
int HeightAt(int x, int z)
{
    return 14 + static_cast<int>(std::lround(5 * std::sin(x * 0.16) + 4 * std::cos(z * 0.13)));
}

/// Counts what falls into the pool.
struct Pool : Component, ITriggerListener
{
    // Only grows: it counts entries, not the bodies inside at the moment.
    int Entered = 0;

    void OnTriggerEnter(Collider&) override { Entered++; }
};

/// A yard where everything happens that bodies must stand: heaps on voxel hills, a lift, a pool, towers, a shot at a
/// thin wall, and ground that goes away under a sleeping pile.
class Yard
{
public:
    Yard()
    {
        stage.AddDaylight();
        stage.LookAt({-7, 13, -9}, {8, 3, 8});
        AddHills();
        // Braces evaluate their elements from left to right, so x, y and z take their random
        // numbers in a fixed order. Every third piece is a ball: 30 balls and 60 boxes.
        for (int i = 0; i < 90; i++)
            Drop({2 + 7 * random.Value(), 8 + 6 * random.Value(), 2 + 7 * random.Value()}, i % 3 == 0, 0.5f);
        AddShelf();
        AddTower();
        // The lift is not in bodies, so the report leaves it out. Its top is at 4.65, and the box
        // dropped on it starts with its underside at 4.7.
        lift = &AddBox("Lift", {14, 4.5f, 2}, {2, 0.3f, 2}, {90, 110, 140, 255}).Add<RigidBody>();
        lift->SetKinematic(true);
        Drop({14, 5, 2}, false, 0.6f);
        SceneObject& water = stage.scene.Create("Pool");
        water.GetTransform().SetPosition({2, 6.5f, 13});
        BoxCollider& surface = water.Add<BoxCollider>();
        // Reaches from 5 to 8 in height. The ball below starts at 9 with a radius of 0.3, so it
        // begins outside and has to fall in to be counted.
        surface.SetSize({4, 3, 4});
        surface.SetTrigger(true);
        pool = &water.Add<Pool>();
        Drop({2, 9, 13}, true, 0.6f);
        AddBox("Wall", {13, 5, 13}, {0.1f, 4, 4}, {150, 120, 90, 255});
        // Must stay the last to add a body, since Report takes bodies.back() for the shot.
        Shoot();
    }

    void Run(double seconds)
    {
        // Rounded, so that a product a hair under a whole number loses no step: 0.6 s are 30
        // steps.
        for (int i = 0; i < std::lround(seconds * 50); i++)
        {
            // 0.02 in a step of 0.02 s is one unit a second, so the lift needs about 2.5 s from
            // 4.5 up to 7 and then stays.
            if (lift->Position().y < 7) lift->MoveTo(lift->Position() + Vec3(0, 0.02f, 0), {});
            Application::Current().Step(0.02);
        }
    }

    void TakeShelfAway() { shelf->SetActive(false); }

    Picture Draw()
    {
        std::vector<Ref<Collider>> all;
        // The radius of 100 takes in the whole yard; triggers are asked for so that the pool is
        // outlined too. Mesh colliders, which are the hills and the tower's stones, are left out
        // below.
        Physics::Current().OverlapSphere({8, 4, 8}, 100, {.Triggers = Triggers::Include}, all);
        for (const Ref<Collider>& collider : all)
            if (!collider->As<MeshCollider>())
                Outline(collider->Bounds(), collider->IsTrigger() ? Color{0.2f, 0.6f, 1, 1} : Color{1, 0.8f, 0.2f, 1});
        return stage.Draw();
    }

    /// One line for people; the number at its end stands for every bit of every pose.
    std::string Report() const
    {
        int asleep = 0, lost = 0;
        std::uint64_t sum = 1469598103934665603;
        // Each coordinate is mixed in by its bits and followed by a multiplication, so both a
        // difference in the last bit and another order of bodies change the sum.
        for (const RigidBody* body : bodies)
        {
            const Vec3 place = body->Position();
            // Beyond the 16 by 16 units there is no hill to sink into, and HeightAt would answer
            // for columns that don't exist. What has rolled over the edge is therefore not counted
            // as lost.
            const bool isOver = place.x > 0 && place.z > 0 && place.x < Size * Cell && place.z < Size * Cell;
            const auto cell = [](float at) { return ToInt32(at / Cell); };
            // Compares the body's centre with the top of its column, less 0.1 of tolerance: over a
            // column of 18 voxels, whose top is at 4.5, it is lost below 4.4.
            if (isOver && place.y < Cell * static_cast<float>(HeightAt(cell(place.x), cell(place.z))) - 0.1f) lost++;
            asleep += body->IsSleeping();
            for (int axis = 0; axis < 3; axis++)
                sum = (sum ^ std::bit_cast<std::uint32_t>(place[axis])) * 1099511628211;
        }
        char line[200];
        // The wall's faces are at x 12.95 and 13.05, so the shot's place tells on which side of it
        // the shot ended.
        std::snprintf(line, sizeof(line),
                      "%zu bodies, %d asleep, %d in the ground, %d in the pool, shot stopped at %.2f, %016llx",
                      bodies.size(), asleep, lost, pool->Entered, bodies.back()->Position().x,
                      static_cast<unsigned long long>(sum));
        return line;
    }

private:
    static void Outline(const Box& box, Color color)
    {
        const Vec3 corners[2] = {box.Min, box.Max};
        // The bits of i choose the lower or upper end on x, y and z. An edge is drawn only from
        // the corner whose bit is unset, so each of the 12 comes once: corner 5 has only y unset
        // and is joined to 7.
        for (int i = 0; i < 8; i++)
            for (int axis = 0; axis < 3; axis++)
                if (!(i >> axis & 1))
                {
                    const auto at = [&](int bits) {
                        return Vec3(corners[bits & 1].x, corners[bits >> 1 & 1].y, corners[bits >> 2 & 1].z);
                    };
                    DebugDraw::Line(at(i), at(i | 1 << axis), color);
                }
    }

    void AddHills()
    {
        const Cindrel::VoxelGrid grid(Size, 32, Size);
        for (int z = 0; z < Size; z++)
            for (int x = 0; x < Size; x++)
                for (int y = 0; y < HeightAt(x, z); y++)
                    grid(x, y, z) = Cindrel::MakeVoxel(y + 2 > HeightAt(x, z) ? Color32{96, 128, 70, 255}
                                                                              : Color32{120, 98, 72, 255});
        auto data = std::make_shared<MeshData>();
        // Fills data in place, so it has to run before the Mesh is made of it.
        Cindrel::VoxelMeshGenerationJob{grid, data}.Execute();
        SceneObject& hills = stage.AddMesh("Hills", std::make_shared<Mesh>("Hills", data));
        hills.GetTransform().SetLocalScale(Vec3(Cell));
        hills.Add<MeshCollider>().SetMesh(hills.Get<MeshFilter>()->Mesh);
    }

    SceneObject& AddBox(const std::string& name, Vec3 position, Vec3 size, Color32 color)
    {
        // The mesh starts at minus half the size, so position is the centre for both the picture
        // and the collider.
        SceneObject& object =
            stage.AddMesh(name, Gallery::MakeBoxes(name, {{-size / 2, size, Gallery::Plain(color)}}), position);
        object.Add<BoxCollider>().SetSize(size);
        return object;
    }

    void Drop(Vec3 position, bool isBall, float size)
    {
        const Color32 color = isBall ? Color32{190, 70, 50, 255} : Color32{170, 140, 90, 255};
        // For a ball, size is the diameter. It is drawn as a cube of 0.8 of that: size 0.5 gives a
        // radius of 0.25 and an edge of 0.4.
        const float edge = isBall ? size * 0.8f : size;
        SceneObject& object = stage.AddMesh(
            "Piece", Gallery::MakeBoxes("Piece", {{Vec3(-edge / 2), Vec3(edge), Gallery::Plain(color)}}), position);
        if (isBall)
            object.Add<SphereCollider>().SetRadius(size / 2);
        else
            object.Add<BoxCollider>().SetSize(Vec3(size));
        bodies.push_back(&object.Add<RigidBody>());
    }

    void AddShelf()
    {
        shelf = &AddBox("Shelf", {11, 6.5f, 8}, {3, 0.2f, 3}, {110, 110, 120, 255});
        // Four layers of three. Boxes of 0.5 stand 0.6 apart and 0.55 above each other, so they
        // start without touching.
        for (int i = 0; i < 12; i++)
            Drop({10.4f + 0.6f * static_cast<float>(i % 3), 7 + 0.55f * static_cast<float>(i / 3), 8}, false, 0.5f);
    }

    /// Convex pieces of a mesh, one on the other.
    void AddTower()
    {
        const auto piece =
            Gallery::MakeBoxes("Stone", {{{-0.5f, -0.25f, -0.5f}, {1, 0.5f, 1}, Gallery::Plain({140, 140, 150, 255})}});
        AddBox("Base", {6, 5.5f, 13}, {2, 1, 2}, {100, 100, 110, 255});
        for (int i = 0; i < 6; i++)
        {
            // The base ends at height 6 and a stone is 0.5 high, so centres from 6.25 in steps of
            // 0.5 make the stones start exactly on one another.
            SceneObject& stone = stage.AddMesh("Stone", piece, {6, 6.25f + 0.5f * static_cast<float>(i), 13});
            MeshCollider& hull = stone.Add<MeshCollider>();
            hull.SetConvex(true);
            hull.SetMesh(piece);
            bodies.push_back(&stone.Add<RigidBody>());
        }
    }

    /// Six colliders on one body, fast enough to leap over the wall's thickness in a single step.
    void Shoot()
    {
        SceneObject& shell = stage.scene.Create("Shell");
        shell.GetTransform().SetPosition({6, 6, 13.8f});
        for (int i = 0; i < 6; i++)
        {
            SphereCollider& part = shell.Add<SphereCollider>();
            part.SetRadius(0.2f);
            // Centres run from -0.25 to 0.25, which makes a row 0.9 long of overlapping spheres.
            part.SetCenter({0.1f * static_cast<float>(i) - 0.25f, 0, 0});
        }
        RigidBody& body = shell.Add<RigidBody>();
        // 60 units a second are 1.2 in a step, against a wall of 0.1.
        body.SetVelocity({60, 1, 0});
        bodies.push_back(&body);
    }

    Gallery::Stage stage;
    Random random{4};
    std::vector<RigidBody*> bodies;
    SceneObject* shelf = nullptr;
    RigidBody* lift = nullptr;
    Pool* pool = nullptr;
};

std::string Play(const Settings& given, const char* display, const std::filesystem::path& folder)
{
    // Comes before the yard, which uses Application::Current(), and so also outlives it.
    Application application(given.Over({{"display", display}}));
    Yard yard;
    const auto draw = [&](const char* name) {
        if (!folder.empty()) yard.Draw().Save(folder / name);
    };
    yard.Run(0.6);
    draw("BodiesFalling.png");
    yard.Run(6);
    draw("BodiesAtRest.png");
    std::string report = "at rest:     " + yard.Report();
    yard.TakeShelfAway();
    yard.Run(4);
    draw("BodiesWithoutShelf.png");
    return report + "\nshelf gone:  " + yard.Report();
}

constexpr const char* Usage =
    R"(Plays a yard where everything happens that bodies must stand, saves pictures with the outlines of all colliders, and
plays it again: both runs must agree in every bit.
    bodies [--pictures FOLDER]
)";

const Setting PicturesSetting("pictures", "FOLDER", "takes the pictures, in place of /tmp/bodies");

int Run(const Settings& given)
{
    if (!given.Words().empty()) return WronglyUsed;
    // The first run is over before the second begins, and neither draws. The third, with pictures,
    // has its report dropped and takes no part in the comparison.
    const std::string first = Play(given, "none", {}), second = Play(given, "none", {});
    Play(given, "offscreen", given.Text(PicturesSetting, "/tmp/bodies"));
    std::printf("%s\n%s\n", first.c_str(),
                first == second ? "The second run was the same." : "THE SECOND RUN DIFFERED:");
    if (first != second) std::printf("%s\n", second.c_str());
    return first != second;
}

} // namespace

int main(int count, char** arguments)
{
    return RunProgram(count, arguments, &Run, Usage);
}
