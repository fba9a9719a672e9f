/*
 * Selects the language of the game's string tables and keeps the choice in two places: the save,
 * and a preference that can be read before a save is loaded. Initialize starts from that
 * preference or the device's language, and Load then puts the saved choice in its place.
 * ChangeLocale and Save both bring the preference in line with the selection.
 */
#include "game/core/localization/LocalizationManager.h"

#include "engine/core/Errors.h"
#include "engine/host/Application.h"

namespace KV
{

namespace
{

Localization& FindTexts()
{
    Localization* const texts = Localization::Find();
    if (!texts) throw InvalidOperationError("The game has no string tables.");
    return *texts;
}

} // namespace

LocalizationManager::LocalizationManager(std::string startupPrefsLocaleKey)
    : startupPrefsLocaleKey(std::move(startupPrefsLocaleKey)), texts(FindTexts())
{}

void LocalizationManager::Initialize()
{
    Application& application = Application::Current();
    const std::string last = application.Preferences().Text(startupPrefsLocaleKey);
    // Selects directly and not through ChangeLocale, so a language taken from the device isn't
    // written to the preferences here.
    texts.Select(texts.Choose({last, application.Device().Language()}).Code);
}

std::vector<std::string> LocalizationManager::LocaleNames() const
{
    std::vector<std::string> names;
    for (const Locale& locale : AvailableLocales())
        names.push_back(locale.Name);
    return names;
}

int LocalizationManager::SelectedIndex() const
{
    // A distance between pointers, so SelectedLocale must refer to an element of the
    // AvailableLocales vector and not to a copy.
    return static_cast<int>(&SelectedLocale() - AvailableLocales().data());
}

void LocalizationManager::ChangeLocale(std::string_view code)
{
    texts.Select(code);
    // The code is read back from the tables, since an unknown one selects the default language.
    ChangeStartupLocale(texts.Selected().Code);
}

void LocalizationManager::TakeNextLocale()
{
    const std::vector<Locale>& locales = AvailableLocales();
    // With 3 locales and the last selected, 3 % 3 is 0, the first again.
    ChangeLocale(locales[static_cast<std::size_t>(SelectedIndex() + 1) % locales.size()].Code);
}

/// Writing reaches the disk within the frame, so it is left alone when nothing changes.
void LocalizationManager::ChangeStartupLocale(std::string_view code) const
{
    Preferences& preferences = Application::Current().Preferences();
    if (preferences.Text(startupPrefsLocaleKey) == code) return;
    preferences.SetText(startupPrefsLocaleKey, code);
    preferences.Flush();
}

void LocalizationManager::Load(const SaveData& data)
{
    // Without a saved code the language from Initialize stays.
    if (!data.Settings.Locale.empty()) ChangeLocale(data.Settings.Locale);
}

void LocalizationManager::Save(SaveData& data)
{
    data.Settings.Locale = texts.Selected().Code;
    ChangeStartupLocale(data.Settings.Locale);
}

} // namespace KV
