#pragma once

#include "engine/core/Subscription.h"
#include "engine/inject/Roles.h"
#include "game/core/localization/LocalizationFontFallbacksConfig.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

namespace KV
{

class LocalizationManager;

/// Reorders the fallbacks of the game's fonts for the selected language; it never adds one. At its end they stand as
/// they were authored.
class LocalizationFontFallbacks : public IGameEntryPointLoadable, public IDisposable
{
public:
    LocalizationFontFallbacks(LocalizationFontFallbacksConfig& config, LocalizationManager& localization)
        : config(config), localization(localization)
    {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterMoravel; }

    Task<> OnEntryPointLoading() override;
    void Dispose() override;

private:
    using FontList = std::vector<std::shared_ptr<Font>>;

    void Apply();
    static void SetFallbacks(Font& font, FontList authored, const std::shared_ptr<Font>& preferred);

    LocalizationFontFallbacksConfig& config;
    LocalizationManager& localization;
    std::vector<std::pair<std::shared_ptr<Font>, FontList>> authoredFallbacks;
    Subscription languageChange;
};

} // namespace KV
