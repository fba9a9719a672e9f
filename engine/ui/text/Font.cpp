/*
 * Reads and replaces the shared default font and a font's fallbacks, raising Changed after each
 * replacement so that enabled texts shape themselves again.
 */
#include "engine/ui/text/Font.h"

#include "engine/ui/internal/Fonts.h"

namespace Engine
{

const std::shared_ptr<Font>& Font::Default()
{
    return Fonts::Current().Default;
}

void Font::SetDefault(std::shared_ptr<Font> font)
{
    Fonts::Current().Default = std::move(font);
    Fonts::Current().Changed.Raise();
}

void Font::SetFallbacks(std::vector<std::shared_ptr<Font>> value)
{
    fallbacks = std::move(value);
    Fonts::Current().Changed.Raise();
}

} // namespace Engine
