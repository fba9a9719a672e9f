#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"

namespace Engine
{

/// From which edge something is filled.
enum class FillFrom
{
    Left,
    Right,
    Bottom,
    Top
};

BOOST_DESCRIBE_ENUM(FillFrom, Left, Right, Bottom, Top)

/// The part of a rectangle that is filled to that share.
Rect FilledPart(const Rect& whole, FillFrom from, float share);

/// Shows a sprite, or without one a box, so that buttons and cards need no picture files.
class Image : public Graphic
{
public:
    std::shared_ptr<Engine::Sprite> Sprite;
    bool KeepAspect = false; // as large as the element allows
    bool Covers = false;     // keeps it, too, but leaves no gap: the sprite reaches out of the element

    float Fill = 1; // how much of it is seen
    Engine::FillFrom FillFrom = Engine::FillFrom::Left;

    float Radius = 0; // of the corners

    // Of the box alone.
    std::optional<Engine::Color> BottomColor; // it fades to this one from the top
    float Border = 0;
    Engine::Color BorderColor{1, 1, 1, 1};
    float ShadowSoftness = 0; // none without a softness
    Vec2 ShadowOffset{0, -4};
    Engine::Color ShadowColor{0, 0, 0, 0.4f};

    /// Where the sprite lies in the element.
    Rect PictureRect() const;

    /// The sprite's own size is what it prefers.
    LayoutSize MeasureLayout(LayoutAxis axis) override;
    void Draw(CanvasMesh& mesh) override;

    static void Mark(Marks<Image>& marks) { marks[&Image::Sprite].Main(); }

private:
    void DrawBox(CanvasMesh& mesh, const Rect& place) const;

    BOOST_DESCRIBE_CLASS(Image, (Graphic),
                         (Sprite, KeepAspect, Covers, Fill, FillFrom, Radius, BottomColor, Border, BorderColor,
                          ShadowSoftness, ShadowOffset, ShadowColor),
                         (), ())
};

/// Shows a texture that code draws into or fills, or a part of it.
class RawImage : public Graphic
{
public:
    std::shared_ptr<Engine::Texture> Texture;
    Rect Part{{0, 0}, {1, 1}}; // beyond 0 to 1 it goes on as the texture wraps
    float Radius = 0;

    void Draw(CanvasMesh& mesh) override;

    BOOST_DESCRIBE_CLASS(RawImage, (Graphic), (Texture, Part, Radius), (), ())
};

} // namespace Engine
