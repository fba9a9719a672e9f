#pragma once

#include "engine/jobs/MeshData.h"
#include "voxels/mesh/VoxelQuad.h"

#include <span>

namespace Cindrel
{

/// Turns the quads of a whole grid, all x planes first, then y, then z, into mesh data: four vertices and two
/// neighbouring triangles for each, in their order. In the collider layout vertices are positions alone.
class VoxelMeshWriter
{
public:
    /// Everything at once, and sealed.
    static void Write(Engine::MeshData& mesh, std::span<const VoxelQuad> quads, bool colliderLayout);

    // The same in steps, of which threads may do the middle one for different quads at once:

    /// Makes room, and says where the quads reach.
    static void Begin(Engine::MeshData& mesh, std::span<const VoxelQuad> quads, bool colliderLayout);
    static void WriteSome(Engine::MeshData& mesh, std::span<const VoxelQuad> quads, std::size_t first,
                          std::size_t count);
};

} // namespace Cindrel
