#pragma once

#include "tools/gallery/Stage.h"

namespace Gallery
{

/// A cube with a colour for each side and an arrow that points to its right, seen from all sides.
class CubePage
{
public:
    CubePage()
    {
        const std::array<Color32, 6> colors{
            {{128, 0, 0}, {255, 0, 0}, {0, 128, 0}, {0, 255, 0}, {0, 0, 128}, {0, 0, 255}}};
        const Color32 white(255, 255, 255);
        cube = &stage.AddMesh("Cube", MakeBoxes("Cube", {{{-1, -1, -1}, {2, 2, 2}, colors},
                                                         {{-0.6f, -0.1f, -1.1f}, {0.9f, 0.2f, 0.2f}, Plain(white)},
                                                         {{0.3f, -0.3f, -1.1f}, {0.2f, 0.6f, 0.2f}, Plain(white)},
                                                         {{0.5f, -0.15f, -1.1f}, {0.2f, 0.3f, 0.2f}, Plain(white)}}));
        cube->Get<MeshRenderer>()->Materials = {Graphics::Current().Plain(BuiltInShader::Unlit)};
        stage.camera.FieldOfView = 30;
    }

    /// From the side with this number, in the order of the colours.
    Picture Draw(int side, bool isMirrored)
    {
        cube->GetTransform().SetLocalScale({isMirrored ? -1.f : 1.f, 1, 1});
        Vec3 direction;
        direction[side / 2] = side % 2 ? 1.f : -1.f;
        stage.LookAt(direction * 8, {});
        return stage.Draw();
    }

    /// All sides side by side, the mirrored ones above.
    Picture DrawAll()
    {
        std::vector<Picture> pictures;
        for (int i = 0; i < 12; i++)
            pictures.push_back(Draw(i % 6, i >= 6));
        return Arrange(pictures, 6);
    }

    Stage stage;
    SceneObject* cube;
};

} // namespace Gallery
