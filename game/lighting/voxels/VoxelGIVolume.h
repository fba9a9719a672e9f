#pragma once

#include "game/lighting/voxels/VoxelGIOcclusion.h"
#include "game/lighting/voxels/VoxelGIRadiance.h"

namespace Engine
{
class Texture3D;
}

namespace KV
{

/// What the shaders show: the game's picture, or a part of the light for developers.
enum class VoxelGIDebugView
{
    Lit,
    Irradiance,
    IndirectOnly,
    Occlusion
};
BOOST_DESCRIBE_ENUM(VoxelGIDebugView, Lit, Irradiance, IndirectOnly, Occlusion)

/// The light of one level, with the textures through which shaders read it.
class VoxelGIVolume
{
public:
    VoxelGIVolume(const VoxelGIGrid& grid, const VoxelGIConfig& config, const VoxelGILighting& lighting);

    const VoxelGIGrid Grid;
    const int OcclusionRadius; // in cells
    VoxelGIGridData Cells;
    NativeArray<std::uint8_t> Openness; // of each cell
    VoxelGISunMap Sun;
    VoxelGIRadiance Radiance;

    std::int64_t MemoryBytes() const;

    // On the main thread, when no job writes:
    void UploadIrradiance();
    void UploadOcclusion(const VoxelGIRegion& region);

    /// Shaders read this volume from now on. With weight 0 they show the plain ambient light.
    void Bind(const VoxelGIConfig& config, float weight = 1) const;
    static void Unbind();
    static void SetDebug(bool isHidden, VoxelGIDebugView view);

private:
    std::shared_ptr<Texture3D> irradiance0, irradiance1, occlusion;
};

} // namespace KV
