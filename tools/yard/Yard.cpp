/*
 * Holds the voxel objects of a scene and throws balls into it. The constructor collects the
 * containers once, so pieces added later aren't among them, and it builds one mesh that all balls
 * share. Ready waits for the collected containers, while the two printing methods sum up their
 * grids and the balls thrown so far.
 */
#include "tools/yard/Yard.h"

#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/physics/SphereCollider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/camera/Camera.h"
#include "engine/scene/SceneObject.h"
#include "voxels/grid/Voxel.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

#include <algorithm>
#include <cstdio>
#include <set>

using namespace Cindrel;
using namespace Engine;

namespace
{

constexpr float BallRadius = 0.35f;

/// A round thing of voxels, to the scale of the balls.
std::shared_ptr<Mesh> MakeBallMesh()
{
    constexpr int size = 12;
    const VoxelGrid grid(size, size, size);
    for (int z = 0; z < size; z++)
        for (int y = 0; y < size; y++)
            for (int x = 0; x < size; x++)
            {
                // From the middle of the ball to the middle of the cell: with 12 cells, x runs
                // from -5.5 to 5.5. Cells nearer than 6 are solid, in stripes two layers high.
                const Vec3 from = Vec3(IVec3(x, y, z)) + Vec3(0.5f - size / 2);
                if (Length(from) < size / 2)
                    grid(x, y, z) = MakeVoxel(y % 4 < 2 ? Color32(210, 60, 50) : Color32(235, 225, 205));
            }
    return VoxelMeshGenerationPipeline::GenerateMesh(grid);
}

} // namespace

Yard::Yard(const Scene& scene) : scene(scene), ballMesh(MakeBallMesh())
{
    for (SceneObject* root : scene.Roots())
    {
        std::vector<VoxelsContainer*> found;
        root->GetAllInChildren<VoxelsContainer>(found);
        objects.insert(objects.end(), found.begin(), found.end());
    }
}

Task<> Yard::Ready() const
{
    // The condition has its own copy of the references and doesn't depend on this Yard during the
    // wait.
    return WaitUntil([objects = objects] {
        return std::ranges::all_of(objects, [](const auto& object) { return object->IsInitialized(); });
    });
}

Transform& Yard::Eye() const
{
    // The first camera in the order of the roots counts.
    for (SceneObject* root : scene.Roots())
        if (const Camera* camera = root->GetInChildren<Camera>()) return camera->GetTransform();
    throw KeyNotFoundError("The yard has no camera.");
}

Vec3 Yard::AnyPlace()
{
    Random& random = Random::Current();
    // Stays at least 1 within the 25.6 by 38.4 of land that PrintBalls assumes, more than the
    // radius of a ball.
    return {random.Range(1.f, 24.f), 18, random.Range(1.f, 37.f)};
}

void Yard::ThrowBall(Vec3 from, Vec3 velocity)
{
    SceneObject& ball = scene.Create("Ball");
    ball.GetTransform().SetPosition(from);
    ball.Add<SphereCollider>().SetRadius(BallRadius);
    RigidBody& body = ball.Add<RigidBody>();
    body.SetMass(5);
    body.SetVelocity(velocity);
    balls.emplace_back(body);

    // The looks are a child of their own, so that their scale doesn't act on the collider's
    // radius.
    SceneObject& look = scene.Create("Look", ball);
    // 12 cells times 0.35 / 6 make 0.7, the diameter of the collider. The mesh begins at its
    // corner, so it is moved back by the radius to share the centre.
    look.GetTransform().SetLocalScale(Vec3(BallRadius / 6));
    look.GetTransform().SetLocalPosition(Vec3(-BallRadius));
    look.Add<MeshFilter>().Mesh = ballMesh;
    look.Add<MeshRenderer>();
}

void Yard::PrintObjects() const
{
    std::set<std::uint64_t> grids;
    std::int64_t bytes = 0;
    int quads = 0;
    for (const Ref<VoxelsContainer>& object : objects)
    {
        const VoxelGrid& grid = object->Data;
        // Objects can share a buffer, so its bytes, four for each voxel, count once.
        if (grids.insert(grid.NativeArray.BufferId()).second) bytes += 4ll * grid.NativeArray.Length();
        // Four vertices make a quad. Objects without a mesh add nothing, and a shared mesh counts
        // for each object that shows it.
        if (const auto& mesh = object->MeshFilter().Mesh; mesh && mesh->Data())
            quads += mesh->Data()->VertexCount() / 4;
    }
    std::printf("%zu voxel objects show %zu grids of %.1f MB with %d quads\n", objects.size(), grids.size(),
                static_cast<double>(bytes) / 1e6, quads);
}

void Yard::PrintBalls() const
{
    int lost = 0, asleep = 0;
    for (const Ref<RigidBody>& ball : balls)
    {
        const Vec3 at = ball->Position();
        const bool isOverLand = at.x > 0 && at.x < 25.6f && at.z > 0 && at.z < 38.4f;
        // A ball that rolled over the edge is also below zero, but didn't fall through.
        if (isOverLand && at.y < 0) lost++;
        asleep += ball->IsSleeping();
    }
    std::printf("%zu balls: %d have come to rest, %d fell through the land\n", balls.size(), asleep, lost);
}
