#include "engine/physics/CollisionMesh.h"

#include "engine/physics/internal/HullFeatures.h"
#include "engine/physics/internal/MeshTree.h"

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

namespace Engine
{

namespace
{

/// Whoever asks for the second form meanwhile waits for the first: a short time, and rare.
std::shared_ptr<const void>& Remembered(const MeshData& data, bool convex)
{
    return data.Derived()[convex ? 1 : 0];
}

std::vector<Vec3> Corners(const MeshData& data)
{
    std::vector<Vec3> corners(data.VertexCount());
    const std::byte* vertex = data.VertexBytes().data();
    for (Vec3& corner : corners)
    {
        std::memcpy(&corner, vertex, sizeof(corner));
        vertex += data.Layout().Size;
    }
    return corners;
}

/// Of points in one row along x only the two outermost can be corners of the hull. Meshes of voxels have long rows.
std::vector<Vec3> OutermostOf(std::vector<Vec3> points)
{
    const auto row = [](Vec3 point) { return std::pair(point.y, point.z); };
    std::ranges::sort(points, [&](Vec3 a, Vec3 b) { return std::pair(row(a), a.x) < std::pair(row(b), b.x); });
    std::size_t count = 0;
    for (std::size_t i = 0; i < points.size(); i++)
        if (i == 0 || i + 1 == points.size() || row(points[i - 1]) != row(points[i]) ||
            row(points[i]) != row(points[i + 1]))
            points[count++] = points[i];
    points.resize(count);
    return points;
}

} // namespace

CollisionMesh::CollisionMesh(const MeshData& data, bool convex)
{
    if (convex)
        hull = HullFeatures::Around(OutermostOf(Corners(data)));
    else if (auto tree = std::make_unique<MeshTree>(data); !tree->IsEmpty())
        surface = std::move(tree);
}

CollisionMesh::~CollisionMesh() = default;

std::shared_ptr<const CollisionMesh> CollisionMesh::Bake(const std::shared_ptr<const MeshData>& data, bool convex)
{
    std::scoped_lock lock(data->DerivedMutex());
    std::shared_ptr<const void>& remembered = Remembered(*data, convex);
    if (!remembered) remembered = std::shared_ptr<const CollisionMesh>(new CollisionMesh(*data, convex));
    // The data owns the result; the pointer given out keeps the data.
    return {data, static_cast<const CollisionMesh*>(remembered.get())};
}

bool CollisionMesh::IsBaked(const MeshData& data, bool convex)
{
    std::scoped_lock lock(data.DerivedMutex());
    return Remembered(data, convex) != nullptr;
}

} // namespace Engine
