/*
 * Hands out the shared default font, and raises Changed on Fonts when a font's fallbacks are
 * replaced.
 */
#include "engine/ui/Font.h"

#include "engine/ui/internal/Fonts.h"

namespace Engine
{

const std::shared_ptr<Font>& Font::Default()
{
    return Fonts::Current().Default;
}

void Font::SetFallbacks(std::vector<std::shared_ptr<Font>> value)
{
    fallbacks = std::move(value);
    Fonts::Current().Changed.Raise();
}

} // namespace Engine
