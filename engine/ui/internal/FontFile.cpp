#include "engine/ui/internal/FontFile.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

FontFile::FontFile(FT_Library library, const std::string& path, int index)
{
    FT_Face opened = nullptr;
    if (FT_New_Face(library, path.c_str(), index, &opened) != 0 || !opened)
        throw InvalidDataError(fmt::format("{} is no font that can be read.", path));
    face.reset(opened);
    unitsPerEm = std::max<int>(face->units_per_EM, 1);
    const auto inEms = [&](int units) { return static_cast<float>(units) / static_cast<float>(unitsPerEm); };
    ascent = inEms(face->ascender);
    descent = inEms(-face->descender);

    const std::unique_ptr<hb_blob_t, void (*)(hb_blob_t*)> blob(hb_blob_create_from_file(path.c_str()),
                                                                &hb_blob_destroy);
    const std::unique_ptr<hb_face_t, void (*)(hb_face_t*)> tables(
        hb_face_create(blob.get(), static_cast<unsigned>(index)), &hb_face_destroy);
    shaper.reset(hb_font_create(tables.get()));
    hb_font_set_scale(shaper.get(), unitsPerEm, unitsPerEm);
}

bool FontFile::Has(char32_t character) const
{
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(shaper.get(), character, &glyph) && glyph != 0;
}

FontFile::Coverage FontFile::Draw(std::uint32_t glyph, int pixelsPerEm)
{
    FT_Set_Pixel_Sizes(face.get(), 0, static_cast<unsigned>(pixelsPerEm));
    if (FT_Load_Glyph(face.get(), glyph, FT_LOAD_RENDER | FT_LOAD_NO_HINTING) != 0) return {};
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return {};
    Coverage drawn{.Size = {static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows)},
                   .TopLeft = {slot->bitmap_left, slot->bitmap_top}};
    for (unsigned y = 0; y < bitmap.rows; y++)
    {
        const unsigned char* row = bitmap.buffer + static_cast<std::ptrdiff_t>(y) * bitmap.pitch;
        drawn.Pixels.insert(drawn.Pixels.end(), row, row + bitmap.width);
    }
    return drawn;
}

} // namespace Engine
