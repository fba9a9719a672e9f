/*
 * Packs letters and pictures into shelves of one texture and remembers where each glyph went. Find
 * answers from its map or adds the glyph: a coloured one is uploaded at once, while another only
 * gets its room and a job that makes its distance field, which Complete uploads later. Shelves of
 * letters grow from 0 upwards and kept ones from SheetSize downwards, until they meet. Clear frees
 * the letters' side alone.
 */
#include "engine/ui/internal/GlyphAtlas.h"

#include "engine/ui/internal/DistanceField.h"

#include <algorithm>

namespace Engine
{

namespace
{

constexpr int SheetSize = 2048;

// Owns its coverage and shares the target picture, so the job needs neither the atlas nor the font
// file, whose FreeType face must not be used by several threads at once.
struct MakeField
{
    FontFile::Coverage Shape;
    std::shared_ptr<Picture> Field;

    void Execute() const { *Field = DistanceField::Of(Shape).ToPicture(); }
};

// Averages blocks of 2 x 2 pixels. An odd last column or row is dropped: 137 x 128 becomes 68 x
// 64.
Picture Halve(const Picture& picture)
{
    Picture half(picture.Width() / 2, picture.Height() / 2);
    for (int y = 0; y < half.Height(); y++)
        for (int x = 0; x < half.Width(); x++)
            half.At(x, y) = ToColor32(picture.Average(2 * x, 2 * y, 2, 2));
    return half;
}

} // namespace

GlyphAtlas::GlyphAtlas() : sheet(std::make_shared<Texture2D>("Letters", SheetSize, SheetSize)), keptStart(SheetSize) {}

const Glyph* GlyphAtlas::Find(FontFile& file, std::uint32_t glyph)
{
    auto found = glyphs.find({&file, glyph});
    if (found == glyphs.end())
    {
        // Refused glyphs are not remembered here, so they get another chance after Clear.
        if (isFull) return nullptr;
        found =
            glyphs.emplace(Key{&file, glyph}, file.IsColored() ? AddColored(file, glyph) : AddField(file, glyph)).first;
    }
    // An empty entry stands for a glyph without pixels, or for the one that found no room, and
    // saves drawing it again. Pointers to entries survive later insertions, as an unordered_map
    // doesn't move its elements.
    return found->second ? &*found->second : nullptr;
}

void GlyphAtlas::Complete()
{
    for (const Growing& letter : growing)
    {
        // The field has no dependable size or pixels before its job is done.
        letter.Job.Complete();
        sheet->Update(letter.Corner, {letter.Field->Width(), letter.Field->Height()},
                      std::as_bytes(letter.Field->Pixels()));
    }
    growing.clear();
}

void GlyphAtlas::Clear()
{
    // These letters must not be uploaded any more, since their places are given away anew. A job
    // that still runs shares ownership of its picture.
    growing.clear();
    glyphs.clear();
    std::erase_if(shelves, [](const Shelf& shelf) { return !shelf.IsKept; });
    const Picture empty(SheetSize, lettersEnd, {0, 0, 0, 0}); // what stays would shine through between new letters
    sheet->Update({}, {SheetSize, lettersEnd}, std::as_bytes(empty.Pixels()));
    lettersEnd = 0;
    isFull = false;
}

std::optional<Glyph> GlyphAtlas::AddField(FontFile& file, std::uint32_t glyph)
{
    FontFile::Coverage shape = file.Draw(glyph, PixelsPerEm * DistanceField::Detail);
    if (shape.Pixels.empty()) return std::nullopt;
    const IVec2 fieldSize = DistanceField::SizeFor(shape);
    const std::optional<IVec2> corner = Reserve(fieldSize, false);
    if (!corner) return std::nullopt;
    // The shape was drawn Detail times larger, so its offset is divided. The field reaches Spread
    // pixels beyond the letter, which moves the corner left and up.
    const Vec2 topLeft =
        Vec2(shape.TopLeft) / DistanceField::Detail + Vec2(-DistanceField::Spread, DistanceField::Spread);
    const auto field = std::make_shared<Picture>();
    // The shape is moved away here, so its size and offset have to be read before.
    growing.push_back({*corner, field, Jobs::Schedule(MakeField{std::move(shape), field})});
    const Vec2 size(fieldSize);
    // Upwards is positive, so the lower edge is the top minus the height. A top left of (-4, 50)
    // and a size of 40 x 60 give x from -0.0625 to 0.5625 and y from -0.156 to 0.781.
    return Glyph{
        PartAt(*corner, fieldSize),
        {Vec2(topLeft.x, topLeft.y - size.y) / PixelsPerEm, Vec2(topLeft.x + size.x, topLeft.y) / PixelsPerEm}};
}

/// Somewhat larger than a capital letter, around its middle.
std::optional<Glyph> GlyphAtlas::AddColored(FontFile& file, std::uint32_t glyph)
{
    const Picture picture = Halve(file.DrawColored(glyph)); // texts are small
    // A missing picture has no width; leaving early also keeps the division for the height from
    // being one by zero.
    const std::optional<Rect> part = picture.Width() ? Add(picture, false) : std::nullopt;
    if (!part) return std::nullopt;
    constexpr float width = 1.1f, middle = 0.36f;
    const float advance =
        static_cast<float>(hb_font_get_glyph_h_advance(file.Shaper(), glyph)) / static_cast<float>(file.UnitsPerEm());
    const float height = width * static_cast<float>(picture.Height()) / static_cast<float>(picture.Width());
    return Glyph{*part, Rect::Around({advance / 2, middle}, {width, height}), true};
}

std::optional<Rect> GlyphAtlas::Keep(const Picture& picture)
{
    return Add(picture, true);
}

std::optional<Rect> GlyphAtlas::Add(const Picture& picture, bool isKept)
{
    const IVec2 size(picture.Width(), picture.Height());
    const std::optional<IVec2> corner = Reserve(size, isKept);
    if (!corner) return std::nullopt;
    sheet->Update(*corner, size, std::as_bytes(picture.Pixels()));
    return PartAt(*corner, size);
}

Rect GlyphAtlas::PartAt(IVec2 corner, IVec2 size)
{
    return {Vec2(corner) / SheetSize, Vec2(corner + size) / SheetSize};
}

std::optional<IVec2> GlyphAtlas::Reserve(IVec2 size, bool isKept)
{
    constexpr int step = 8;             // heights that are nearly alike share shelves
    const IVec2 room = size + IVec2(1); // so that neighbours don't mix at the edges
    // Rounded up to a multiple of 8: a picture 41 high needs 42 with its gap and gets a shelf of
    // 48.
    const int height = (room.y + step - 1) / step * step;
    auto shelf = std::ranges::find_if(shelves, [&](const Shelf& known) {
        return known.IsKept == isKept && known.Height == height && known.Used + room.x <= SheetSize;
    });
    if (shelf == shelves.end())
    {
        if (lettersEnd + height > keptStart || room.x > SheetSize)
        {
            // Only letters count as a reason to clear, because clearing doesn't free kept shelves.
            isFull |= !isKept;
            return std::nullopt;
        }
        // A kept shelf begins at the lowered border, a shelf of letters at the old end. In an
        // empty sheet, a height of 48 gives 2000 for the one and 0 for the other.
        const int bottom = isKept ? keptStart -= height : std::exchange(lettersEnd, lettersEnd + height);
        shelf = shelves.insert(shelves.end(), {bottom, height, 0, isKept});
    }
    const IVec2 corner(shelf->Used, shelf->Bottom);
    shelf->Used += room.x;
    return corner;
}

} // namespace Engine
