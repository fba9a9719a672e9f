#include "engine/ui/internal/GlyphAtlas.h"

#include "engine/ui/internal/DistanceField.h"

#include <algorithm>

namespace Engine
{

namespace
{

constexpr int SheetSize = 2048;

} // namespace

GlyphAtlas::GlyphAtlas() : sheet(std::make_shared<Texture2D>("Letters", SheetSize, SheetSize)) {}

const Glyph* GlyphAtlas::Find(FontFile& file, std::uint32_t glyph)
{
    auto found = glyphs.find({&file, glyph});
    if (found == glyphs.end())
    {
        if (isFull) return nullptr;
        found = glyphs.emplace(Key{&file, glyph}, Add(file, glyph)).first;
    }
    return found->second ? &*found->second : nullptr;
}

void GlyphAtlas::Clear()
{
    glyphs.clear();
    shelves.clear();
    isFull = false;
}

std::optional<Glyph> GlyphAtlas::Add(FontFile& file, std::uint32_t glyph)
{
    const FontFile::Coverage shape = file.Draw(glyph, PixelsPerEm);
    if (shape.Pixels.empty()) return std::nullopt;
    const DistanceField field = DistanceField::Of(shape);
    const std::optional<IVec2> corner = Reserve(field.Size);
    if (!corner) return std::nullopt;

    std::vector<Color32> pixels;
    pixels.reserve(field.Values.size());
    for (int y = field.Size.y - 1; y >= 0; y--)
        for (int x = 0; x < field.Size.x; x++)
            pixels.push_back({255, 255, 255, field.Values[y * field.Size.x + x]});
    sheet->Update(*corner, field.Size, std::as_bytes(std::span(pixels)));

    const Vec2 min(IVec2(shape.TopLeft.x, shape.TopLeft.y - shape.Size.y) - IVec2(DistanceField::Spread));
    return Glyph{{Vec2(*corner) / SheetSize, Vec2(*corner + field.Size) / SheetSize},
                 {min / PixelsPerEm, (min + Vec2(field.Size)) / PixelsPerEm}};
}

/// On the lowest shelf that it doesn't waste, or on a new one.
std::optional<IVec2> GlyphAtlas::Reserve(IVec2 size)
{
    constexpr int step = 8; // heights that are nearly alike share shelves
    const int height = (size.y + step - 1) / step * step;
    auto shelf = std::ranges::find_if(
        shelves, [&](const Shelf& known) { return known.Height == height && known.Used + size.x <= SheetSize; });
    if (shelf == shelves.end())
    {
        const int bottom = shelves.empty() ? 0 : shelves.back().Bottom + shelves.back().Height;
        if (bottom + height > SheetSize || size.x > SheetSize)
        {
            isFull = true;
            return std::nullopt;
        }
        shelf = shelves.insert(shelves.end(), {bottom, height, 0});
    }
    const IVec2 corner(shelf->Used, shelf->Bottom);
    shelf->Used += size.x;
    return corner;
}

} // namespace Engine
