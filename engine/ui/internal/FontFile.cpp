/*
 * Opens a font with FreeType, which draws its glyphs, and with HarfBuzz, which maps characters to
 * them. Sizes are kept as fractions of an em. `DrawColored` and `Draw` both load into the face's
 * single glyph slot and copy the bitmap out, since the next load replaces it. Both return an empty
 * result when the glyph can't be loaded or its bitmap has another pixel format.
 */
#include "engine/ui/internal/FontFile.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

namespace
{

/// Gives clear pixels the colour of what they touch: edges would look dark where both are mixed.
void SpreadColors(Picture& picture)
{
    const Picture original = picture;
    for (int y = 0; y < picture.Height(); y++)
        for (int x = 0; x < picture.Width(); x++)
        {
            Color32& pixel = picture.At(x, y);
            if (pixel.a > 0) continue;
            for (const IVec2 step : {IVec2(1, 0), IVec2(-1, 0), IVec2(0, 1), IVec2(0, -1)})
            {
                // At the border the clamp leads back to the pixel itself, which is clear and so
                // gives nothing.
                const int besideX = std::clamp(x + step.x, 0, picture.Width() - 1);
                const int besideY = std::clamp(y + step.y, 0, picture.Height() - 1);
                const Color32 beside = original.At(besideX, besideY);
                // Alpha stays 0, so the colour goes just one pixel far. Of several visible
                // neighbours the last step wins.
                if (beside.a > 0) pixel = {beside.r, beside.g, beside.b, 0};
            }
        }
}

} // namespace

FontFile::FontFile(FT_Library library, const std::string& path, int index)
{
    FT_Face opened = nullptr;
    if (FT_New_Face(library, path.c_str(), index, &opened) != 0 || !opened)
        throw InvalidDataError(fmt::format("{} is no font that can be read.", path));
    face.reset(opened);
    // At least 1, because `inEms` divides by it.
    unitsPerEm = std::max<int>(face->units_per_EM, 1);
    const auto inEms = [&](int units) { return static_cast<float>(units) / static_cast<float>(unitsPerEm); };
    ascent = inEms(face->ascender);
    // FreeType gives the descender as negative below the baseline: -200 of 1000 units becomes 0.2.
    descent = inEms(-face->descender);

    // Blob and face may be released at the end of the constructor: HarfBuzz counts references, and
    // the font holds on to them.
    const std::unique_ptr<hb_blob_t, void (*)(hb_blob_t*)> blob(hb_blob_create_from_file(path.c_str()),
                                                                &hb_blob_destroy);
    const std::unique_ptr<hb_face_t, void (*)(hb_face_t*)> tables(
        hb_face_create(blob.get(), static_cast<unsigned>(index)), &hb_face_destroy);
    shaper.reset(hb_font_create(tables.get()));
    // With the em as scale, HarfBuzz measures in font units.
    hb_font_set_scale(shaper.get(), unitsPerEm, unitsPerEm);
}

bool FontFile::Has(char32_t character) const
{
    hb_codepoint_t glyph = 0;
    // Glyph 0 is the one that stands for missing characters.
    return hb_font_get_nominal_glyph(shaper.get(), character, &glyph) && glyph != 0;
}

std::uint32_t FontFile::FindNamed(const std::string& name) const
{
    // Gives 0 for an unknown name, for which `DrawColored` returns an empty picture.
    return FT_Get_Name_Index(face.get(), name.c_str());
}

Picture FontFile::DrawColored(std::uint32_t glyph)
{
    // `Draw` changes the size of the same face, so the bitmap size is selected anew each time.
    FT_Select_Size(face.get(), 0);
    if (glyph == 0 || FT_Load_Glyph(face.get(), glyph, FT_LOAD_COLOR) != 0) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
    const auto width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    Picture picture(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
        {
            const unsigned char* pixel = bitmap.buffer + y * bitmap.pitch + x * 4;
            const int alpha = pixel[3]; // the colours were multiplied by it
            const auto straight = [&](int value) {
                // Undoes the multiplication with rounding: 64 at alpha 128 gives (16320 + 64) /
                // 128 = 128. Alpha 0 would divide by zero.
                return static_cast<std::uint8_t>(alpha ? std::min(255, (value * 255 + alpha / 2) / alpha) : 0);
            };
            // The bitmap is in the order blue, green, red, alpha, and its first row becomes the
            // picture's last.
            picture.At(x, height - 1 - y) = {straight(pixel[2]), straight(pixel[1]), straight(pixel[0]), pixel[3]};
        }
    SpreadColors(picture);
    return picture;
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
        // Rows may be padded, so they are copied one by one to lie without gaps in `Pixels`. The
        // cast keeps the product signed, as a pitch can be negative.
        const unsigned char* row = bitmap.buffer + static_cast<std::ptrdiff_t>(y) * bitmap.pitch;
        drawn.Pixels.insert(drawn.Pixels.end(), row, row + bitmap.width);
    }
    return drawn;
}

} // namespace Engine
