/*
 * Carries triangle data from whoever makes it to the device. Apply takes it in and marks the
 * device's copy as stale; Geometry uploads it at the next drawing. DropData may come before or
 * after that upload, and the memory goes once the upload is done.
 */
#include "engine/render/Mesh.h"

#include "engine/core/Errors.h"

#include <atomic>

namespace Engine
{

namespace
{
std::atomic<std::uint32_t> lastVersion = 0; // workers make meshes, too
}

Mesh::Mesh(std::string name, std::shared_ptr<MeshData> data) : Asset(std::move(name))
{
    if (data) Apply(std::move(data));
}

void Mesh::Apply(std::shared_ptr<MeshData> newData)
{
    if (!newData) throw ArgumentNullError("data");
    newData->Seal();
    // Read out now, because these answers must outlast the data.
    bounds = newData->Bounds();
    isEmpty = newData->IndexCount() == 0;
    isVoxels = newData->Layout() == VoxelMeshVertex::Layout;
    data = std::move(newData);
    isDropped = false;
    isStale = true;
    version = ++lastVersion;
}

void Mesh::DropData()
{
    isDropped = true;
    if (!isStale) data.reset();
}

GlGeometry& Mesh::Geometry()
{
    if (data && (isStale || !geometry))
    {
        geometry.Set(*data);
        isStale = false;
        if (isDropped) data.reset();
    }
    return geometry;
}

} // namespace Engine
