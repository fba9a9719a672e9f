#pragma once

#include "engine/core/Math.h"
#include "engine/render/Picture.h"

#include <cstdint>
#include <ft2build.h>
#include <hb.h>
#include <memory>
#include <string>
#include <vector>

#include FT_FREETYPE_H

namespace Engine
{

/// An open font file. Measures are in ems, the size of the text, unless they say otherwise.
class FontFile
{
public:
    /// Throws InvalidDataError.
    FontFile(FT_Library library, const std::string& path, int index);

    float Ascent() const { return ascent; } // of a line, above the letters' feet

    float Descent() const { return descent; } // below them, as a positive number

    bool Has(char32_t character) const;

    hb_font_t* Shaper() const { return shaper.get(); }

    int UnitsPerEm() const { return unitsPerEm; }

    /// Glyphs are small pictures in colours of their own.
    bool IsColored() const { return FT_HAS_COLOR(face.get()) && FT_HAS_FIXED_SIZES(face.get()); }

    /// The glyph with that name; 0 when there is none.
    std::uint32_t FindNamed(const std::string& name) const;

    /// How much of each pixel a glyph covers, from the top row, and where its top left corner lies from the pen.
    struct Coverage
    {
        IVec2 Size, TopLeft;
        std::vector<std::uint8_t> Pixels;
    };

    Coverage Draw(std::uint32_t glyph, int pixelsPerEm);

    /// Of a font that has them; empty for a glyph that isn't there.
    Picture DrawColored(std::uint32_t glyph);

private:
    struct Close
    {
        void operator()(FT_Face face) const { FT_Done_Face(face); }

        void operator()(hb_font_t* font) const { hb_font_destroy(font); }
    };

    std::unique_ptr<FT_FaceRec, Close> face;
    std::unique_ptr<hb_font_t, Close> shaper;
    int unitsPerEm = 1;
    float ascent = 1, descent = 0;
};

} // namespace Engine
