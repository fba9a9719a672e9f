/*
 * Offers the game's languages as a choice on a debug page. The list shows names while Choose gets
 * an index, which works because names and locales share one order. The new language is saved
 * before the panel hides.
 */
#include "game/core/localization/LocalizationDebugOptions.h"

#include "engine/debug/DebugPanel.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

void LocalizationDebugOptions::AddOptions(DebugPage& page)
{
    page.Choice(
        "Localization", "LocalizationList", localization.LocaleNames(), [this] { return localization.SelectedIndex(); },
        [this](int index) { Choose(index); });
}

void LocalizationDebugOptions::Choose(int index)
{
    localization.ChangeLocale(localization.AvailableLocales()[static_cast<std::size_t>(index)].Code);
    persistence.Save();
    DebugPanel::Current().Hide();
}

} // namespace KV
