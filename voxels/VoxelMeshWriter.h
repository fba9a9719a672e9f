#pragma once

#include "engine/jobs/MeshData.h"
#include "engine/jobs/NativeStream.h"
#include "voxels/VoxelQuad.h"

#include <span>

namespace Cindrel
{

/// Turns quads into a whole sealed mesh: four vertices and two neighbouring triangles each, in the order of the quads.
/// Colliders get positions alone.
class VoxelMeshWriter
{
public:
    static void Write(Engine::MeshData& mesh, std::span<const VoxelQuad> quads);
    static void WriteCollider(Engine::MeshData& mesh, std::span<const VoxelQuad> quads);
    static void Write(Engine::MeshData& mesh, const Engine::NativeStream<VoxelQuad>& quads);
    static void WriteCollider(Engine::MeshData& mesh, const Engine::NativeStream<VoxelQuad>& quads);
};

} // namespace Cindrel
