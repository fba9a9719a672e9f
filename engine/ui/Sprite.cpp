/*
 * Makes sprites from names, through a maker that AddSprites gives to the assets. The prefix of a
 * name decides the way: icons are drawn from a font as a distance field, emojis as a picture, and
 * other names are looked up as textures. Drawn pictures go through Place into the sheet of the
 * letters, so Area and Size must then tell which part of the shared texture belongs to the sprite.
 */
#include "engine/ui/Sprite.h"

#include "engine/core/Log.h"
#include "engine/data/Assets.h"
#include "engine/ui/internal/DistanceField.h"
#include "engine/ui/internal/Fonts.h"

#include <fmt/format.h>

namespace Engine
{

namespace
{

/// In the sheet of the letters, so that controls are drawn together; a sheet of its own when that one is full.
std::shared_ptr<Sprite> Place(const std::string& name, const Picture& picture)
{
    GlyphAtlas& letters = Fonts::Current().Letters;
    const std::optional<Rect> part = letters.Keep(picture);
    if (!part) return std::make_shared<Sprite>(name, std::make_shared<Texture2D>(name, picture));
    auto sprite = std::make_shared<Sprite>(name, letters.Sheet());
    sprite->Area = *part;
    sprite->Size = Vec2(IVec2(picture.Width(), picture.Height()));
    return sprite;
}

/// The whole em of the icon's font, so that icons of one family keep their sizes and places among each other.
std::shared_ptr<Sprite> MakeIcon(const std::string& name)
{
    const Fonts::Icon icon = Fonts::Current().FindIcon(name);
    if (!icon.File) return nullptr;
    constexpr int shownSize = 96, size = shownSize * DistanceField::Detail;
    const FontFile::Coverage shape = icon.File->Draw(icon.Glyph, size);
    const float line = icon.File->Ascent() + icon.File->Descent();
    // The row of the baseline, counted from the top: an ascent of 0.75 and a descent of 0.25 put
    // it three quarters down.
    const int top = ToInt32(icon.File->Ascent() / line * size);
    FontFile::Coverage whole{{size, size}, {}, std::vector<std::uint8_t>(size * size)};
    for (int y = 0; y < shape.Size.y; y++)
        for (int x = 0; x < shape.Size.x; x++)
        {
            // TopLeft.y counts upwards from the baseline and rows count downwards, hence the
            // minus: with top at 300 and TopLeft.y at 280, the shape begins in row 20. What
            // reaches beyond the em is cut off.
            const IVec2 at(x + shape.TopLeft.x, y + top - shape.TopLeft.y);
            if (at.x >= 0 && at.x < size && at.y >= 0 && at.y < size)
                whole.Pixels[at.y * size + at.x] = shape.Pixels[y * shape.Size.x + x];
        }
    const auto sprite = Place(name, DistanceField::Of(whole).ToPicture());
    sprite->IsOutlined = true;
    // Takes the spread off each side, turned from pixels into a share of the texture. Size must
    // still be that of the whole field here: of 80 pixels, a spread of 8 takes a tenth of the
    // area.
    const Vec2 margin = sprite->Area.Size() * DistanceField::Spread / sprite->Size;
    sprite->Area = {sprite->Area.Min + margin, sprite->Area.Max - margin};
    sprite->Size = Vec2(shownSize);
    return sprite;
}

std::shared_ptr<Sprite> MakeEmoji(const std::string& name)
{
    const Picture picture = Fonts::Current().DrawEmoji(name);
    // A picture without width means that no emoji was drawn.
    return picture.Width() ? Place(name, picture) : nullptr;
}

std::shared_ptr<Sprite> Find(Assets& assets, const std::string& name)
{
    const std::size_t colon = name.find(':');
    if (name.starts_with("icon:")) return MakeIcon(name.substr(colon + 1));
    if (name.starts_with("emoji:")) return MakeEmoji(name.substr(colon + 1));
    const auto texture = assets.Find<Texture2D>(name);
    return texture ? std::make_shared<Sprite>(name, texture) : nullptr;
}

std::shared_ptr<Sprite> MakePlaceholder(const std::string& name)
{
    Picture squares(64, 64);
    // Squares of 16 pixels: at (20, 5) the sum is 1 + 0, odd and so magenta.
    for (int y = 0; y < 64; y++)
        for (int x = 0; x < 64; x++)
            squares.At(x, y) = (x / 16 + y / 16) % 2 ? Color32{255, 0, 255, 255} : Color32{0, 0, 0, 255};
    return Place(name, squares);
}

} // namespace

// The size is read from the member, as the parameter has been moved from by then; Texture must
// stay declared before Size. The texture must not be null.
Sprite::Sprite(std::string name, std::shared_ptr<Engine::Texture> texture)
    : Asset(std::move(name)), Texture(std::move(texture)), Size(IVec2(Texture->Width(), Texture->Height()))
{}

void AddSprites(Assets& assets)
{
    assets.AddMaker<Sprite>([&assets](const std::string& name) {
        std::shared_ptr<Sprite> sprite = Find(assets, name);
        if (sprite || assets.IsChecking()) return sprite;
        Log::Error(fmt::format("There is no picture \"{}\".", name));
        return MakePlaceholder(name);
    });
}

} // namespace Engine
