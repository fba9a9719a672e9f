#pragma once

#include "engine/core/Event.h"
#include "engine/ui/internal/GlyphAtlas.h"
#include "engine/ui/text/TextStyle.h"

#include <map>

namespace Engine
{

/// The font files that are open, and the letters that were drawn from them.
class Fonts
{
public:
    static Fonts& Current();

    Fonts();

    /// What texts use that name no font.
    std::shared_ptr<Font> Default;

    /// Of texts that have none.
    TextStyle PlainStyle;

    /// Texts have to be laid out and drawn again.
    Event<> Changed;

    /// The font's own file. One that can't be read is logged once, and the next in its order stands in.
    FontFile& FileOf(const Font& font);

    /// The first, among the font's own and those of its fallbacks, that has the character; its own when none does.
    FontFile& FileFor(const Font& font, char32_t character);

    /// An icon's glyph by its name in one of the icon fonts; no file when there is none.
    struct Icon
    {
        FontFile* File = nullptr;
        std::uint32_t Glyph = 0;
    };

    Icon FindIcon(const std::string& name);

    /// "1F600", or several characters that make one picture: "1F1E9-1F1EA". Empty when there is none.
    Picture DrawEmoji(std::string_view codes);

    GlyphAtlas Letters;

private:
    struct Close
    {
        void operator()(FT_Library library) const { FT_Done_FreeType(library); }
    };

    FontFile* Open(const Font& font);
    void MakeRoom();
    void DrawAhead();

    std::unique_ptr<FT_LibraryRec_, Close> library;
    std::map<std::pair<std::string, int>, std::unique_ptr<FontFile>> files;
    double clearedAt = -1e9; // in unscaled seconds
    char32_t nextAhead = U'!';
    Subscription cleaning, drawing;
};

} // namespace Engine
