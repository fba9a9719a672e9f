#include "game/core/localization/LocalizationDebugOptions.h"

#include "engine/debug/DebugPanel.h"
#include "game/core/PersistenceManager.h"
#include "game/core/localization/LocalizationManager.h"

#include <algorithm>

namespace KV
{

void LocalizationDebugOptions::AddOptions(DebugPage& page)
{
    const std::vector<Locale>& locales = localization.AvailableLocales();
    std::vector<std::string> names;
    std::ranges::transform(locales, std::back_inserter(names), &Locale::Name);
    page.Choice(
        "Localization", "LocalizationList", std::move(names),
        [&, this] {
            return static_cast<int>(std::ranges::find(locales, localization.SelectedLocale()) - locales.begin());
        },
        [this](int index) { Choose(index); });
}

void LocalizationDebugOptions::Choose(int index)
{
    localization.ChangeLocale(localization.AvailableLocales()[static_cast<std::size_t>(index)].Code);
    persistence.Save();
    DebugPanel::Current().Hide();
}

} // namespace KV
