/*
 * Puts the font that a language prefers at the front of the fallbacks of each primary font.
 * Loading records the authored lists first, then subscribes and applies the current language. Each
 * change starts again from the authored lists, so earlier reorderings don't pile up, and Dispose
 * unsubscribes before it brings the authored order back.
 */
#include "game/core/localization/LocalizationFontFallbacks.h"

#include "game/core/localization/LocalizationManager.h"

#include <algorithm>

namespace KV
{

std::shared_ptr<Font> LocalizationFontFallbacksConfig::GetPreferredFallback(std::string_view localeCode) const
{
    const auto found = std::ranges::find(LocaleFallbacks, localeCode, &LocalizationFontFallback::LocaleCode);
    return found == LocaleFallbacks.end() ? nullptr : found->FontAsset;
}

Task<> LocalizationFontFallbacks::OnEntryPointLoading()
{
    for (const std::shared_ptr<Font>& font : config.PrimaryFonts)
        if (font) authoredFallbacks.emplace_back(font, font->Fallbacks());
    languageChange = localization.LocaleChanged().Subscribe([this] { Apply(); });
    Apply();
    return {};
}

void LocalizationFontFallbacks::Apply()
{
    const std::shared_ptr<Font> preferred = config.GetPreferredFallback(localization.SelectedLocale().Code);
    for (const auto& [font, authored] : authoredFallbacks)
        SetFallbacks(*font, authored, preferred);
}

void LocalizationFontFallbacks::SetFallbacks(Font& font, FontList authored, const std::shared_ptr<Font>& preferred)
{
    const auto found = std::ranges::find(authored, preferred);
    // Rotating moves one font forward and keeps the order of the others: A, B, C with C preferred
    // becomes C, A, B.
    if (found != authored.end()) std::rotate(authored.begin(), found, found + 1);
    // Done after the rotation, because erasing would invalidate the iterator found.
    std::erase(authored, nullptr);
    if (authored != font.Fallbacks()) font.SetFallbacks(std::move(authored));
}

void LocalizationFontFallbacks::Dispose()
{
    languageChange.Reset();
    for (const auto& [font, authored] : std::exchange(authoredFallbacks, {}))
        SetFallbacks(*font, authored, nullptr);
}

} // namespace KV
