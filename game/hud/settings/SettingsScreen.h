/*
 * Declares what the settings view binds to: values that mirror SettingsData, observables that the
 * view model fills in itself, and commands that the view raises. The view only reads the settings;
 * a command changes them and the new value comes back through the binding. Services are held by
 * reference, apart from the lazy purchases, and must outlive the view model.
 */
#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/inject/Lazy.h"
#include "engine/ui/UIFrame.h"
#include "game/common/UsingEngine.h"
#include "game/core/settings/SettingsData.h"
#include "game/hud/IHidesLevel.h"

namespace KV
{

// Named here only in references and as the argument of Lazy, so their headers are left to the
// source file.
class CommandsFactory;
class DebugModeInitializer;
class IIapPurchaseService;
class LocalizationManager;
class PersistenceManager;

/// Everything here takes effect at once. Closing saves it.
class SettingsScreenViewModel : public ViewModel
{
public:
    SettingsScreenViewModel(UIFrame& uiFrame, SettingsData& settings, LocalizationManager& localization,
                            PersistenceManager& persistence, Lazy<IIapPurchaseService> purchases,
                            DebugModeInitializer& debugMode, CommandsFactory& commands);

    ReadOnly<bool> IsMusicEnabled, IsSoundsEnabled, IsHapticEnabled, IsHapticSupported;
    // The name of the step nearest to the render scale, not the scale itself.
    ReadOnly<LocalizedString> Quality;
    Observable<std::string> Language; // as its speakers call it
    Observable<std::string> Version;
    // Both stay false until OnEnabled asks the services, and are asked again on each activation.
    Observable<bool> IsConsentApplicable{false};
    Observable<bool> IsRestoreApplicable{false}; // another platform's store demands it

    Command<> SwitchMusic, SwitchSounds, SwitchHaptic;
    Command<> SwitchLanguage, SwitchQuality; // to the next one, and round again
    Command<> RevokeConsent, OpenPrivacyPolicy, OpenSupport;
    Command<> RestorePurchases;
    Command<> ActivateDeveloperMode; // one of many taps
    Command<> Close;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // Both run on each OnEnabled, as their subscriptions last only while the view model is
    // enabled.
    void ListenToSwitches();
    void ListenToButtons();
    void ShowLanguage();
    void TryRestorePurchases();
    Task<> RestoreAsync(Token activation);
    void SaveAndClose();

    UIFrame& uiFrame;
    SettingsData& settings;
    LocalizationManager& localization;
    PersistenceManager& persistence;
    Lazy<IIapPurchaseService> purchases;
    DebugModeInitializer& debugMode;
    CommandsFactory& commands;
    // Set when a restore starts; cleared when its result arrives within the same activation, or by
    // OnDisabled. While it is set, RestorePurchases does nothing.
    bool isRestoring = false;

    BOOST_DESCRIBE_CLASS(SettingsScreenViewModel, (ViewModel),
                         (IsMusicEnabled, IsSoundsEnabled, IsHapticEnabled, IsHapticSupported, Quality, Language,
                          Version, IsConsentApplicable, IsRestoreApplicable, SwitchMusic, SwitchSounds, SwitchHaptic,
                          SwitchLanguage, SwitchQuality, RevokeConsent, OpenPrivacyPolicy, OpenSupport,
                          RestorePurchases, ActivateDeveloperMode, Close),
                         (), ())
};

class SettingsScreen : public Window<SettingsScreenViewModel>, public IHidesLevel
{};

} // namespace KV
