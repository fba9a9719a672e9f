#pragma once

#include "game/lighting/voxels/VoxelGIRuntime.h"
#include "tools/gallery/Stage.h"
#include "voxels/VoxelsContainer.h"

namespace Gallery
{

/// A plastered house of one room on a meadow, in the light of a level's volume. Its far wall lies in the sun's shade.
class LightPage
{
public:
    enum class Opening
    {
        None,
        Windows,
        Hole // of three metres, in the front
    };

    explicit LightPage(Opening opening, std::shared_ptr<KV::VoxelGIConfig> config);
    ~LightPage();

    /// Breaks the front open, or closes it again.
    void SetHole(bool isOpen);

    Picture DrawOutside();
    Picture DrawInside();

    /// The grey of a wall in the middle of such a picture.
    int GrayAt(const Picture& picture, Vec3 place) const;

    static constexpr Vec3 OnShadedWall{6, 2.5f, 10}, OnFarWall{6, 1.5f, 9.6f};

    Stage stage;

private:
    Cindrel::VoxelsContainer& Add(const Cindrel::VoxelGrid& grid, Vec3 position);

    Cindrel::VoxelsContainer* house;
    std::shared_ptr<KV::VoxelGIRuntime> light;
};

} // namespace Gallery
