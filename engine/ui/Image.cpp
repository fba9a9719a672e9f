/*
 * Turns an element's rectangle into mesh triangles for a sprite, a plain box or a texture.
 * Image::Draw places the whole picture first and then cuts that place and the sprite's texture
 * area by the same share, so a partly filled picture is cropped, not squeezed. Without a sprite
 * the cut place goes to DrawBox.
 */
#include "engine/ui/Image.h"

namespace Engine
{

Rect FilledPart(const Rect& whole, FillFrom from, float share)
{
    Rect part = whole;
    // With a width of 200 and a share of 0.25, 150 is gone: Left keeps the left 50 by moving Max.x
    // in. Clamping keeps the part from turning inside out.
    const Vec2 gone = whole.Size() * (1 - Clamp01(share));
    switch (from)
    {
    case FillFrom::Left:
        part.Max.x -= gone.x;
        break;
    case FillFrom::Right:
        part.Min.x += gone.x;
        break;
    case FillFrom::Bottom:
        part.Max.y -= gone.y;
        break;
    case FillFrom::Top:
        part.Min.y += gone.y;
        break;
    }
    return part;
}

Rect Image::PictureRect() const
{
    const Rect whole = Element().GetRect();
    if (!Sprite || !(KeepAspect || Covers) || Sprite->Size.x <= 0 || Sprite->Size.y <= 0) return whole;
    const Vec2 room = whole.Size() / Sprite->Size;
    // A 100 by 50 sprite in a 200 by 200 element has room (2, 4): keeping the aspect makes it 200
    // by 100, covering 400 by 200.
    return Rect::Around(whole.Center(), Sprite->Size * (Covers ? std::max(room.x, room.y) : std::min(room.x, room.y)));
}

LayoutSize Image::MeasureLayout(LayoutAxis axis)
{
    if (!Sprite) return {};
    return {.Preferred = Sprite->Size[static_cast<int>(axis)]};
}

void Image::Draw(CanvasMesh& mesh)
{
    const Rect whole = PictureRect(), place = FilledPart(whole, FillFrom, Fill);
    if (!Sprite) return DrawBox(mesh, place);
    mesh.Texture = Sprite->Texture;
    if (Sprite->IsOutlined) return mesh.AddLetter(place, FilledPart(Sprite->Area, FillFrom, Fill), Color);
    mesh.AddPicture(place, FilledPart(Sprite->Area, FillFrom, Fill), Color, Radius);
}

void Image::DrawBox(CanvasMesh& mesh, const Rect& place) const
{
    if (ShadowSoftness > 0)
        mesh.AddBox({place.Min + ShadowOffset, place.Max + ShadowOffset}, ShadowColor,
                    {.Radius = Radius + ShadowSoftness / 2, .Softness = ShadowSoftness});
    mesh.AddBox(place, Color, BottomColor.value_or(Color), {.Radius = Radius});
    if (Border > 0) mesh.AddBox(place, BorderColor, {.Radius = Radius, .Border = Border});
}

void RawImage::Draw(CanvasMesh& mesh)
{
    if (!Texture) return;
    mesh.Texture = Texture;
    mesh.AddPicture(Element().GetRect(), Part, Color, Radius);
}

} // namespace Engine
