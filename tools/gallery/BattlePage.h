/*
 * Builds a fixed scene with the load of a heavy battle, which can then be drawn again and again.
 * The constructor puts everything on one stage: land, tank, debris, arcs and controls; Draw only
 * renders it. The land's light and the controls don't belong to the stage but are set globally, in
 * the shaders and in the current Graphics, so they reach other pages drawn afterwards.
 */
#pragma once

#include "engine/render/CanvasBatch.h"
#include "tools/gallery/EffectsPage.h"
#include "tools/gallery/RoomPage.h"

#include <cmath>

namespace Gallery
{

/// As much as a battle shows at its worst: 30,000 voxel faces in the light of a texture, two kinds of shadows, 1,000
/// cubes of debris, three arcs of flight and 1,000 boxes of controls.
class BattlePage
{
public:
    BattlePage()
    {
        stage.AddDaylight();
        AddLand();
        AddTank();
        AddDebris();
        for (int arc = 0; arc < 3; arc++)
            EffectsPage::AddArc(stage, arc);
        AddControls();
        stage.LookAt({0, 18, -26}, {0, 0, 0});
    }

    Picture Draw() { return stage.Draw(); }

    Stage stage;

private:
    void AddLand()
    {
        // 71 by 71 columns are 5,041 boxes, with six faces each 30,246. At 0.3 a column the land
        // is 21.3 wide, and half of that, 10.65, is taken off to centre it.
        constexpr int columns = 71;
        std::vector<ColoredBox> boxes;
        for (int z = 0; z < columns; z++)
            for (int x = 0; x < columns; x++)
            {
                const float fx = static_cast<float>(x) * 0.3f, fz = static_cast<float>(z) * 0.3f;
                // The waves add up to between -2 and 2, which becomes 0 to 16 steps of an eighth,
                // so heights run from 1 to 3. The first column has 0 + 1, thus 12 steps and a
                // height of 2.5, and its top is at 1.5 because it starts at -1.
                const float height = 1 + std::round(4 * (std::sin(fx) + std::cos(fz * 0.8f)) + 8) * 0.125f;
                const auto shade = static_cast<std::uint8_t>(110 + (x * 7 + z * 13) % 40);
                boxes.push_back({{fx - 10.65f, -1, fz - 10.65f}, {0.3f, height, 0.3f}, Plain({90, shade, 70})});
            }
        light = std::make_shared<Texture3D>("Light", IVec3(64, 32, 64), TextureFormat::Rgba16F);
        // Four channels for each of the 64 x 32 x 64 cells; the size must match the texture's.
        std::vector<std::uint16_t> values(64 * 32 * 64 * 4, 0x3400); // a quarter, as a 16-bit float
        light->Upload(std::as_bytes(std::span(values)));
        Shader::SetGlobal(ShaderId("_RoomLight"), light);
        MeshRenderer& land = *stage.AddMesh("Land", MakeBoxes("Land", boxes)).Get<MeshRenderer>();
        land.Materials = {RoomPage::MakeMaterial()};
        land.StaticShadowCaster = true;
    }

    void AddTank()
    {
        stage.AddMesh("Tank",
                      MakeBoxes("Tank", {{{-1, 0, -1.5f}, {2, 0.8f, 3}, Plain({90, 110, 140})},
                                         {{-0.6f, 0.8f, -0.6f}, {1.2f, 0.6f, 1.2f}, Plain({110, 130, 160})}}),
                      {3, 1.5f, -5});
    }

    void AddDebris()
    {
        SceneObject& object = stage.scene.Create("Debris");
        object.GetTransform().SetPose({-2, 2, -2}, LookRotation(Axis::Up));
        ParticleSystem& debris = object.Add<ParticleSystem>();
        // With no emission of its own, no speed and a long life, the system keeps exactly the
        // 1,000 cubes emitted below, so each picture has the same load.
        debris.EmissionEnabled = false;
        debris.StartLifetime = 1000;
        debris.StartSpeed = 0;
        debris.Shape = {.Kind = ParticleShapeKind::Hemisphere, .Radius = 4};
        debris.StartSize = {0.1f, 0.3f};
        debris.StartColor = Gradient::Between({0.7f, 0.3f, 0.2f}, {0.9f, 0.8f, 0.6f});
        debris.Spin = 90;
        debris.Emit(1000);
        ParticleRenderer& renderer = object.Add<ParticleRenderer>();
        renderer.Look = ParticleLook::Cubes;
        renderer.Materials = {RoomPage::MakeMaterial()};
    }

    void AddControls()
    {
        std::vector<CanvasVertex> vertices;
        std::vector<std::uint32_t> triangles;
        for (int i = 0; i < 1000; i++)
        {
            // 40 boxes in a row, 25 rows. Box 41 stands at (13, 12), and as a box is 9 wide and
            // high, gaps of 4 and 3 remain.
            const Vec3 corner(static_cast<float>(i % 40) * 13, static_cast<float>(i / 40) * 12, 0);
            const auto first = static_cast<std::uint32_t>(vertices.size());
            const Color32 color(255, 255, 255, 128);
            vertices.push_back({corner, {0, 0}, color});
            vertices.push_back({corner + Vec3(0, 9, 0), {0, 1}, color});
            vertices.push_back({corner + Vec3(9, 9, 0), {1, 1}, color});
            vertices.push_back({corner + Vec3(9, 0, 0), {1, 0}, color});
            // Two triangles share the corners 0 and 2. The indices count from the box's own first
            // vertex, so the second box uses 4 to 7.
            for (const std::uint32_t next : {0u, 1u, 2u, 0u, 2u, 3u})
                triangles.push_back(first + next);
        }
        auto batch = std::make_shared<CanvasBatch>();
        batch->Set(vertices, triangles);
        // Replaces whatever was on the screen before.
        Graphics::Current().Screen = {batch};
    }

    std::shared_ptr<Texture3D> light;
};

} // namespace Gallery
