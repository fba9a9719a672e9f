#pragma once

#include "engine/core/Event.h"
#include "engine/ui/Font.h"
#include "engine/ui/internal/GlyphAtlas.h"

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

    /// Texts have to be laid out and drawn again.
    Event<> Changed;

    /// The font's own file. One that can't be read is logged once, and the next in its order stands in.
    FontFile& FileOf(const Font& font);

    /// The first, among the font's own and those of its fallbacks, that has the character; its own when none does.
    FontFile& FileFor(const Font& font, char32_t character);

    GlyphAtlas Letters;

private:
    struct Close
    {
        void operator()(FT_Library library) const { FT_Done_FreeType(library); }
    };

    FontFile* Open(const Font& font);
    void MakeRoom();

    std::unique_ptr<FT_LibraryRec_, Close> library;
    std::map<std::pair<std::string, int>, std::unique_ptr<FontFile>> files;
    Subscription preparing;
};

} // namespace Engine
