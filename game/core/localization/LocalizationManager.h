#pragma once

#include "engine/data/Localization.h"
#include "engine/inject/Roles.h"
#include "game/common/UsingEngine.h"
#include "game/core/save/SaveData.h"

#include <string>
#include <string_view>

namespace KV
{

/// The language in which the game speaks to the player: the one of the last run, or of the device, until the save tells
/// what the player has chosen.
class LocalizationManager : public Living, public IInitializable, public ISavable
{
public:
    /// The preference that keeps the language between two runs.
    explicit LocalizationManager(std::string startupPrefsLocaleKey);

    void Initialize() override;

    /// Done once texts can be shown.
    Task<> WaitForInitialization() const { return texts.Initialization(); }

    const std::vector<Locale>& AvailableLocales() const { return texts.Locales(); }

    const Locale& SelectedLocale() const { return texts.Selected(); }

    // For lists to choose from, in the order of AvailableLocales.
    std::vector<std::string> LocaleNames() const;
    int SelectedIndex() const;

    Event<>& LocaleChanged() const { return texts.Changed; }

    /// An unknown code is the project's default language.
    void ChangeLocale(std::string_view code);

    /// The one after the selected, and round again.
    void TakeNextLocale();

    /// From the next start on.
    void ChangeStartupLocale(std::string_view code) const;

    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;

private:
    const std::string startupPrefsLocaleKey;
    Localization& texts;
};

} // namespace KV
