/*
 * Builds a meadow and a hollow house out of voxels, computes their light volume and takes pictures
 * from outside and inside. The constructor does the slow part in a fixed order: models first, then
 * some frames, then the volume, then its updates. After that the front can be opened and closed
 * while the updates run, and each picture moves the application one step on. The grey of a spot on
 * the far wall puts a number to the light that gets there.
 */
#pragma once

#include "engine/async/Waits.h"
#include "game/lighting/voxels/VoxelGIRuntime.h"
#include "tools/gallery/Stage.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/grid/Voxel.h"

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

    LightPage(Opening opening, std::shared_ptr<KV::VoxelGIConfig> config)
    {
        // The sun shines from the front, 24 metres inward for 26 down. Light through an opening
        // whose top is at 3.6 metres meets the floor at 0.4 after about 3 metres, so the far wall
        // gets only what bounces.
        stage.AddDaylight({-14, 26, -24}).Sun->Intensity = 1.2f;
        Cindrel::VoxelGrid land(140, 4, 130);
        for (std::uint32_t& cell : land.NativeArray)
            cell = Cindrel::MakeVoxel({120, 160, 90, 255});
        // Four cells of 0.2 metres are 0.8 high, so the meadow's top lies at 0, where the house
        // stands. It reaches 8 metres beyond the house on each side.
        Add(land, {-8, -0.8f, -8});

        Cindrel::VoxelGrid grid(Size.x, Size.y, Size.z);
        for (int z = 0; z < Size.z; z++)
            for (int y = 0; y < Size.y; y++)
                for (int x = 0; x < Size.x; x++)
                {
                    const IVec3 cell(x, y, z);
                    const bool isOpen =
                        (opening == Opening::Windows && IsWindow(cell)) || (opening == Opening::Hole && IsHole(cell));
                    if (IsWall(cell) && !isOpen) grid(x, y, z) = Plaster;
                }
        house = &Add(grid, {});
        // Runs 0.4 seconds of frames with the models in the scene before the volume is built from
        // it.
        for (int i = 0; i < 20; i++)
            Application::Current().Step(0.02);
        light = std::make_shared<KV::VoxelGIRuntime>(std::move(config), stage.scene, [] { return false; });
        Application::Current().Finish(light->BuildAsync({}));
        light->StartUpdates();
    }

    // Runs before the members go, so the volume is disposed of while the stage's scene still
    // exists.
    ~LightPage() { light->Dispose(); }

    /// Breaks the front open, or closes it again.
    void SetHole(bool isOpen)
    {
        // Readers of the voxels have to be done before the cells are written.
        house->CompleteVoxelDataReadDependencies();
        for (int z = 0; z < Wall; z++)
            for (int y = 0; y < Size.y; y++)
                for (int x = 0; x < Size.x; x++)
                    if (IsHole({x, y, z})) house->Data(x, y, z) = isOpen ? 0 : Plaster;
        // The corners enclose all that changed: columns 24 to 36 and rows 5 to 17, in both layers
        // of the front.
        house->MarkVoxelDataMutated({20, 0, 0}, {40, 20, Wall - 1});
        Forget(house->RebuildMesh(true));
    }

    Picture DrawOutside()
    {
        stage.LookAt({1, 5, -12}, {6, 2.2f, 4});
        return stage.Draw();
    }

    Picture DrawInside()
    {
        stage.LookAt({2, 3, 1.2f}, {7, 1.8f, 9});
        return stage.Draw();
    }

    /// The grey of a wall in the middle of such a picture.
    int GrayAt(const Picture& picture, Vec3 place) const
    {
        // Uses the camera as it stands now, so the picture has to be the last one taken, with no
        // LookAt since.
        const Vec3 pixel = stage.camera.WorldToScreen(place);
        const Color color = picture.Average(ToInt32(pixel.x), ToInt32(pixel.y), 4, 4);
        return ToInt32(255 * (0.2126f * color.r + 0.7152f * color.g + 0.0722f * color.b));
    }

    // The inner face of the far wall: 50 cells less 2 of wall, at 0.2 metres each, is 9.6.
    static constexpr Vec3 OnFarWall{6, 1.5f, 9.6f};

    Stage stage;

private:
    static constexpr float Cell = 0.2f;
    static constexpr IVec3 Size{60, 30, 50}; // 12 by 6 by 10 metres
    static constexpr int Wall = 2;

    static constexpr std::uint32_t Plaster = Cindrel::MakeVoxel({217, 201, 163, 255});

    static bool IsWall(IVec3 cell)
    {
        // The distance to the nearest of six sides decides, so floor and ceiling are walls too.
        // Column 58 is 1 from the end and solid; column 57 is 2 from it and open.
        const IVec3 fromEnd = Size - IVec3(1) - cell;
        return std::min({cell.x, cell.y, cell.z, fromEnd.x, fromEnd.y, fromEnd.z}) < Wall;
    }

    static bool IsWindow(IVec3 cell)
    {
        const bool isHigh = cell.y >= 10 && cell.y < 18;
        // Columns 5 to 9 of every 15 are open, which makes four windows each in the front and the
        // back.
        return isHigh && (cell.z < Wall || cell.z >= Size.z - Wall) && cell.x % 15 >= 5 && cell.x % 15 < 10;
    }

    static bool IsHole(IVec3 cell)
    {
        constexpr int radius = 7;
        // A cell 6 columns from the middle is open, as 36 is below 49; one 7 away isn't.
        return cell.z < Wall && SquaredLength(Vec3(IVec3(cell.x - 30, cell.y - 11, 0))) < radius * radius;
    }

    Cindrel::VoxelsContainer& Add(const Cindrel::VoxelGrid& grid, Vec3 position)
    {
        auto model = std::make_shared<Cindrel::VoxModelAsset>("Model");
        model->SetData(grid, Cindrel::VoxDataCompression::GZip);
        SceneObject& object = stage.scene.Create("Object");
        // Kept inactive until place, scale and asset are set, so it doesn't come to life half
        // made.
        object.SetActive(false);
        object.GetTransform().SetPosition(position);
        object.GetTransform().SetLocalScale(Vec3(Cell));
        auto& container = object.Add<Cindrel::VoxelsContainer>();
        container.SetAsset(std::move(model));
        object.GetOrAdd<MeshRenderer>().StaticShadowCaster = true;
        object.SetActive(true);
        return container;
    }

    Cindrel::VoxelsContainer* house;
    std::shared_ptr<KV::VoxelGIRuntime> light;
};

} // namespace Gallery
