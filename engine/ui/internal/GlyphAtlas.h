#pragma once

#include "engine/jobs/Jobs.h"
#include "engine/render/Texture.h"
#include "engine/ui/internal/FontFile.h"

#include <optional>
#include <unordered_map>

namespace Engine
{

/// Where a letter lies, and where it is drawn for a text of size 1 whose pen stands at the origin.
struct Glyph
{
    Rect Part; // of the texture
    Rect Place;
    bool IsColored = false; // a picture, not a distance field
};

/// One texture for the letters of all sizes and styles, filled as they are first shown. Their distance fields are its
/// opacity, so the pictures of icons and emoji can lie beside them. Workers make the fields, while the frame goes on to
/// the next letters: a first screen of Japanese has hundreds.
class GlyphAtlas
{
public:
    static constexpr int PixelsPerEm = 64;

    GlyphAtlas();

    const std::shared_ptr<Texture2D>& Sheet() const { return sheet; }

    /// Null for what shows nothing, as a space does, and for what finds no room until the next Clear.
    const Glyph* Find(FontFile& file, std::uint32_t glyph);

    /// Waits for the letters that were found since the last call: to be called before the texture is drawn.
    void Complete();

    /// Where the picture lies from now on. Nothing when there is no room.
    std::optional<Rect> Keep(const Picture& picture);

    /// A letter found no room since the last Clear.
    bool IsFull() const { return isFull; }

    /// Forgets all letters.
    void Clear();

private:
    /// A row of pictures of about the same height. Rows of letters are stacked from the bottom, kept ones from the top.
    struct Shelf
    {
        int Bottom, Height, Used;
        bool IsKept;
    };

    using Key = std::pair<const FontFile*, std::uint32_t>;

    struct Hash
    {
        std::size_t operator()(const Key& key) const
        {
            return std::hash<const void*>()(key.first) ^ (key.second * 0x9e3779b97f4a7c15u);
        }
    };

    std::optional<Glyph> AddField(FontFile& file, std::uint32_t glyph);
    std::optional<Glyph> AddColored(FontFile& file, std::uint32_t glyph);
    std::optional<Rect> Add(const Picture& picture, bool isKept);
    std::optional<IVec2> Reserve(IVec2 size, bool isKept);
    static Rect PartAt(IVec2 corner, IVec2 size);

    /// A letter on its way into the texture.
    struct Growing
    {
        IVec2 Corner;
        std::shared_ptr<Picture> Field;
        JobHandle Job;
    };

    std::shared_ptr<Texture2D> sheet;
    std::unordered_map<Key, std::optional<Glyph>, Hash> glyphs;
    std::vector<Shelf> shelves;
    std::vector<Growing> growing;
    int lettersEnd = 0, keptStart;
    bool isFull = false;
};

} // namespace Engine
