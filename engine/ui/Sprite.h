#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "engine/render/Texture.h"

namespace Engine
{

class Assets;

/// A picture for controls: a part of a texture. Files name it by its path, or as "icon:trophy" or "emoji:1F600"; the
/// same name is the same object.
class Sprite : public Asset
{
public:
    Sprite() = default;

    /// The whole texture.
    Sprite(std::string name, std::shared_ptr<Engine::Texture> texture);

    std::shared_ptr<Engine::Texture> Texture;
    Rect Area{{0, 0}, {1, 1}}; // as a share of the texture
    Vec2 Size;                 // in pixels of the texture
    Vec2 Pivot{0.5f};          // its middle for the eye, as a share of the size
    bool IsOutlined = false;   // its opacity tells how far the edge is, as that of letters does

    BOOST_DESCRIBE_CLASS(Sprite, (Asset), (Pivot), (), ())
};

/// Lets the assets find sprites by their names. For one that doesn't exist, a loud placeholder shows in the running
/// game.
void AddSprites(Assets& assets);

} // namespace Engine
