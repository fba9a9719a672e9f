#include "engine/ui/internal/Fonts.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"

namespace Engine
{

namespace
{

constexpr const char* Folder = "/usr/share/fonts/";
constexpr const char* OwnFile = "truetype/noto/NotoSans-Bold.ttf";
constexpr const char* AsianFile = "opentype/noto/NotoSansCJK-Bold.ttc";

} // namespace

Fonts& Fonts::Current()
{
    return Application::Current().Shared<Fonts>();
}

Fonts::Fonts() : Default(std::make_shared<Font>(OwnFile, std::vector{std::make_shared<Font>(AsianFile)}))
{
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made) != 0) throw InvalidOperationError("There is no memory for fonts.");
    library.reset(made);
    preparing = Application::Current().On(FrameStep::Layout, [this] { MakeRoom(); });
}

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

FontFile* Fonts::Open(const Font& font)
{
    const auto [place, isNew] = files.try_emplace({font.File(), font.Index()});
    if (!isNew) return place->second.get();
    try
    {
        place->second = std::make_unique<FontFile>(library.get(), Folder + font.File(), font.Index());
    }
    catch (const InvalidDataError& error)
    {
        Log::Error(error.what());
    }
    return place->second.get();
}

/// Letters that nobody shows any more leave with all others: those that are on screen come back at once.
void Fonts::MakeRoom()
{
    if (!Letters.IsFull()) return;
    Letters.Clear();
    Changed.Raise();
}

} // namespace Engine
