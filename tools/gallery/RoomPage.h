/*
 * Lights a room from a small 3D texture, to show that walls and particle cubes take the same light
 * from the same material. The constructor builds the room, emits the cubes once, computes the
 * texture's colours, makes the texture known to all shaders and uploads the colours. The shader
 * turns a place in the world into a place in the texture, so the room's measures and the texture's
 * size depend on each other.
 */
#pragma once

#include "engine/render/particles/ParticleRenderer.h"
#include "engine/render/shader/Shader.h"
#include "tools/gallery/Stage.h"

#include <vector>

namespace Gallery
{

/// A room whose light stands in a texture, with cubes of the wall's material flying in it.
class RoomPage
{
public:
    // One texel for each cubic metre of the room, which spans -8 to 8, 0 to 8 and 0 to 8. The
    // divisors and the offset in the Light text have to change with it.
    static constexpr IVec3 LightSize{16, 8, 8};

    RoomPage()
    {
        material = MakeMaterial();
        const Color32 gray(200, 200, 200);
        SceneObject& room = stage.AddMesh("Room", MakeBoxes("Room", {{{-8, -1, 0}, {16, 1, 8}, Plain(gray)},
                                                                     {{-8, 0, 8}, {16, 8, 1}, Plain(gray)},
                                                                     {{-9, 0, 0}, {1, 8, 8}, Plain(gray)},
                                                                     {{8, 0, 0}, {1, 8, 8}, Plain(gray)}}));
        room.Get<MeshRenderer>()->Materials = {material};
        SceneObject& debris = stage.scene.Create("Debris");
        debris.GetTransform().SetPosition({0, 4, 4});
        ParticleSystem& system = debris.Add<ParticleSystem>();
        // The cubes come from the single Emit below. With no speed and a life of 100 seconds they
        // hang where they were put.
        system.EmissionEnabled = false;
        system.StartSpeed = 0;
        system.Shape = {.Kind = ParticleShapeKind::Box, .Size = {14, 6, 3}};
        system.StartLifetime = 100;
        system.StartSize = {0.4f, 0.8f};
        system.Emit(100);
        cubes = &debris.Add<ParticleRenderer>();
        cubes->Look = ParticleLook::Cubes;
        cubes->Materials = {material};
        stage.LookAt({0, 5, -14}, {0, 3.5f, 4});
        Fill();
        SetLight(std::make_shared<Texture3D>("Light", LightSize, TextureFormat::Rgba8));
        light->Upload(std::as_bytes(std::span(values)));
    }

    /// A surface in the light of the texture, which fills the room.
    static std::shared_ptr<Material> MakeMaterial()
    {
        const auto findLight = [](const std::string&) { return std::string(Light); };
        return std::make_shared<Material>("Wall", std::make_shared<Shader>("Wall", Surface, findLight));
    }

    Picture Draw() { return stage.Draw(); }

    // Sets a global, so every shader that reads _RoomLight sees the new texture. Filling it is
    // left to the caller.
    void SetLight(std::shared_ptr<Texture3D> texture)
    {
        light = std::move(texture);
        Shader::SetGlobal(ShaderId("_RoomLight"), light);
    }

    Stage stage;
    std::shared_ptr<Material> material;
    std::shared_ptr<Texture3D> light;
    std::vector<Color32> values; // of the light
    ParticleRenderer* cubes;

private:
    /// A red lamp on the left, a blue one on the right.
    void Fill()
    {
        // Appends 1024 colours with x running fastest, then y, then z, as the upload takes them. A
        // second run would need the list emptied first.
        for (int z = 0; z < LightSize.z; z++)
            for (int y = 0; y < LightSize.y; y++)
                for (int x = 0; x < LightSize.x; x++)
                {
                    const auto lamp = [&](Vec3 place) {
                        // Full strength up to a squared distance of 3, where 4 / (1 + 3) is 1;
                        // three texels away it is 0.4.
                        return Clamp01(4 / (1 + SquaredLength(Vec3(IVec3(x, y, z)) - place)));
                    };
                    const float red = lamp({2, 5, 3}), blue = lamp({13, 2, 3});
                    values.push_back(ToColor32({0.05f + red, 0.05f + (red + blue) / 4, 0.05f + blue}));
                }
    }

    static constexpr std::string_view Surface = R"(
#pragma light Room

vec4 Surface(Fragment f) { return Lit(f, f.Color, 0.0, 0.0); }
)";

    // Half a metre along the normal leads from the surface to the middle of the nearest texel in
    // the room. The floor at height 0 reads at 0.5 / 8, and the right wall at (7.5 + 8) / 16, the
    // middle of texel 15.
    static constexpr std::string_view Light = R"(
uniform sampler3D _RoomLight;

vec3 IndirectLight(vec3 world, vec3 normal)
{
    return texture(_RoomLight, (world + normal * 0.5 + vec3(8.0, 0.0, 0.0)) / vec3(16.0, 8.0, 8.0)).rgb;
}

float Openness(vec3 world, vec3 normal) { return 1.0; }

float SunShare(float openness) { return 1.0; }
)";
};

} // namespace Gallery
