/*
 * Holds the light data of a level and passes it to the shaders. Jobs write the arrays in Cells,
 * Openness, Sun and Radiance; the upload methods copy the results into three textures, and Bind
 * sets these and the settings as global shader values. What has not been uploaded stays unseen,
 * even if the arrays are newer.
 */
#include "game/lighting/voxels/VoxelGIVolume.h"

#include "engine/render/Texture.h"
#include "engine/render/shader/Shader.h"
#include "game/lighting/voxels/VoxelGIConfig.h"

#include <cmath>

namespace KV
{

// Radiance is built from Cells and Sun, so these must stay declared before it: members are built
// in that order, whatever the list says. Irradiance has one texel for each brick, occlusion one
// for each cell.
VoxelGIVolume::VoxelGIVolume(const VoxelGIGrid& grid, const VoxelGIConfig& config, const VoxelGILighting& lighting)
    : Grid(grid), OcclusionRadius(std::clamp(ToInt32(RoundHalfEven(config.OcclusionRadius / grid.CellSize)), 1, 7)),
      Cells(grid), Openness(grid.CellCount()), Sun(grid, lighting.ToSun), Radiance(grid, Cells, Sun, lighting, config),
      irradiance0(std::make_shared<Texture3D>("VoxelGIIrradiance0", grid.BrickSize, TextureFormat::Rgba16F)),
      irradiance1(std::make_shared<Texture3D>("VoxelGIIrradiance1", grid.BrickSize, TextureFormat::Rg16F)),
      occlusion(std::make_shared<Texture3D>("VoxelGIOcclusion", grid.Size, TextureFormat::R8))
{}

std::int64_t VoxelGIVolume::MemoryBytes() const
{
    // For each cell one byte of Occupancy and one of Openness, for each brick its word of 64 bits,
    // for each point of the sun map a float. The ll suffixes make the products 64 bits wide.
    return Radiance.MemoryBytes() + 2ll * Grid.CellCount() + 8ll * Grid.BrickCount() + 4ll * Sun.Depth.Length();
}

void VoxelGIVolume::UploadIrradiance()
{
    irradiance0->Upload(std::as_bytes(std::span(Radiance.Packed0)));
    irradiance1->Upload(std::as_bytes(std::span(Radiance.Packed1)));
}

void VoxelGIVolume::UploadOcclusion(const VoxelGIRegion& region)
{
    occlusion->UploadRegion(std::as_bytes(Openness.Span()), Grid.Size, region.Min, region.Size());
}

void VoxelGIVolume::Bind(const VoxelGIConfig& config, float weight) const
{
    static const ShaderId first("_VoxelGIIrradiance0"), second("_VoxelGIIrradiance1"), open("_VoxelGIOcclusion"),
        min("_VoxelGIVolumeMin"), max("_VoxelGIVolumeMax"), params("_VoxelGIParams"),
        occlusionParams("_VoxelGIOcclusionParams");
    Shader::SetGlobal(first, irradiance0);
    Shader::SetGlobal(second, irradiance1);
    Shader::SetGlobal(open, occlusion);
    // The weight travels beside the corner of the grid. Unbind sets this whole vector to 0 and
    // thereby the weight, while the textures stay set.
    Shader::SetGlobal(min, Vec4(Grid.Min, weight));
    Shader::SetGlobal(max, Vec4(Grid.Max(), config.IrradianceNormalOffset));
    Shader::SetGlobal(params, Vec4(config.Intensity, config.ColorBleed, config.EdgeFade, config.OcclusionStrength));
    Shader::SetGlobal(occlusionParams, Vec4(config.OcclusionContrast, config.OcclusionNormalOffset,
                                            config.ShadowDarkening, config.DirectOcclusion));
}

void VoxelGIVolume::Unbind()
{
    static const ShaderId min("_VoxelGIVolumeMin");
    Shader::SetGlobal(min, Vec4());
}

void VoxelGIVolume::SetDebug(bool isHidden, VoxelGIDebugView view)
{
    static const ShaderId debug("_VoxelGIDebug");
    // The view goes out as its number, Lit as 0 and Occlusion as 3, so the order of the enum is
    // part of what the shaders read.
    Shader::SetGlobal(debug, Vec4(isHidden ? 1 : 0, static_cast<float>(view), 0, 0));
}

} // namespace KV
