/*
 * Opens font files when they are first asked for, picks the one that can show a character, and
 * looks after the shared atlas of letters. Lookups go through Open, which remembers one entry for
 * each file name and index, failures included. The constructor makes the FreeType library first,
 * then subscribes two handlers: one draws Latin letters ahead, the other empties a full atlas and
 * raises Changed, after which texts must ask for their glyphs again.
 */
#include "engine/ui/internal/Fonts.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"

#include <charconv>
#include <ranges>

namespace Engine
{

namespace
{

constexpr const char* Folder = "/usr/share/fonts/";
constexpr const char* OwnFile = "truetype/noto/NotoSans-Bold.ttf";
constexpr const char* AsianFile = "opentype/noto/NotoSansCJK-Bold.ttc";
constexpr const char* EmojiFile = "truetype/noto/NotoColorEmoji.ttf";
constexpr const char* IconFiles[] = {"truetype/materialdesignicons-webfont/materialdesignicons-webfont.ttf",
                                     "truetype/fork-awesome/forkawesome-webfont.ttf"};

} // namespace

Fonts& Fonts::Current()
{
    return Application::Current().Shared<Fonts>();
}

Fonts::Fonts()
    : Default(std::make_shared<Font>(OwnFile,
                                     std::vector{std::make_shared<Font>(AsianFile), std::make_shared<Font>(EmojiFile)}))
{
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made) != 0) throw InvalidOperationError("There is no memory for fonts.");
    library.reset(made);
    cleaning = Application::Current().On(FrameStep::Layout, [this] { MakeRoom(); });
    drawing = Graphics::Current().Preparing.Subscribe([this] { DrawAhead(); });
}

// Tries the font, its fallbacks in order, and then the whole chain of Default. The comparison with
// Default ends the recursion after one step, so this throws only when nothing in that chain opens
// either.
FontFile& Fonts::FileOf(const Font& font)
{
    if (FontFile* own = Open(font)) return *own;
    for (const std::shared_ptr<Font>& fallback : font.Fallbacks())
        if (FontFile* file = fallback ? Open(*fallback) : nullptr) return *file;
    if (&font != Default.get()) return FileOf(*Default);
    throw InvalidOperationError("No font can be read. Is the package fonts-noto-core installed?");
}

FontFile& Fonts::FileFor(const Font& font, char32_t character)
{
    FontFile& own = FileOf(font);
    if (own.Has(character)) return own;
    for (const std::shared_ptr<Font>& fallback : font.Fallbacks())
        if (FontFile* file = fallback ? Open(*fallback) : nullptr; file && file->Has(character)) return *file;
    return own;
}

Fonts::Icon Fonts::FindIcon(const std::string& name)
{
    // Glyph 0 means that the name is unknown, so the search goes on in the next file. A temporary
    // Font is enough, as Open looks only at its file and index.
    for (const char* file : IconFiles)
        if (FontFile* icons = Open(Font(file)))
            if (const std::uint32_t glyph = icons->FindNamed(name)) return {icons, glyph};
    return {};
}

Picture Fonts::DrawEmoji(std::string_view codes)
{
    FontFile* file = Open(Font(EmojiFile));
    if (!file) return {};
    const std::unique_ptr<hb_buffer_t, void (*)(hb_buffer_t*)> buffer(hb_buffer_create(), &hb_buffer_destroy);
    for (const auto code : std::views::split(codes, '-'))
    {
        std::uint32_t character = 0;
        // from_chars stops quietly at the first character that is no hex digit, so the end is
        // compared too: "1F6x" is refused rather than read as 1F6.
        const auto [end, error] = std::from_chars(&*code.begin(), &*code.begin() + code.size(), character, 16);
        if (error != std::errc() || end != &*code.begin() + code.size()) return {};
        hb_buffer_add(buffer.get(), character, 0);
    }
    // Characters added one by one leave the content type unset, and shaping needs it to be
    // Unicode. The guess then fills in script and direction from the characters.
    hb_buffer_set_content_type(buffer.get(), HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_guess_segment_properties(buffer.get());
    hb_shape(file->Shaper(), buffer.get(), nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer.get(), &count);
    // After shaping, codepoint holds a glyph's index, no longer a character. "1F1E9-1F1EA" must
    // have merged into one glyph; two mean that the font has no common picture for them.
    return count == 1 ? file->DrawColored(glyphs->codepoint) : Picture();
}

FontFile* Fonts::Open(const Font& font)
{
    // The null entry is made before the file is read. When reading fails it stays, and later calls
    // return null without another attempt.
    const auto [place, isNew] = files.try_emplace({font.File(), font.Index()});
    if (!isNew) return place->second.get();
    try
    {
        // The map is declared after the library, so the faces in it are closed before the library
        // is.
        place->second = std::make_unique<FontFile>(library.get(), Folder + font.File(), font.Index());
    }
    catch (const InvalidDataError& error)
    {
        Log::Error(error.what());
    }
    return place->second.get();
}

/// A few Latin letters in each of the first frames: a load screen has the time that the first real screen lacks.
void Fonts::DrawAhead()
{
    constexpr char32_t last = U'~';
    constexpr int perFrame = 4;
    // The position outlasts the call: '!' to '~' are 94 characters, so 24 calls at 4 each cover
    // them, and later ones do nothing.
    for (int i = 0; i < perFrame && nextAhead <= last; i++, nextAhead++)
    {
        FontFile& file = FileOf(*Default);
        hb_codepoint_t glyph = 0;
        if (hb_font_get_nominal_glyph(file.Shaper(), nextAhead, &glyph)) Letters.Find(file, glyph);
    }
}

/// Letters that nobody shows any more leave with all others: those that are on screen come back at once. If even they
/// have no room together, some are missing: better than drawing all of them again in each frame.
void Fonts::MakeRoom()
{
    constexpr double pause = 2;
    const double now = Clock::Current().UnscaledNow();
    if (!Letters.IsFull() || now < clearedAt + pause) return;
    clearedAt = now;
    // Clearing comes before the event, so that texts which answer it find room. It also ends the
    // life of the Glyph pointers that Find gave out.
    Letters.Clear();
    Changed.Raise();
}

} // namespace Engine
