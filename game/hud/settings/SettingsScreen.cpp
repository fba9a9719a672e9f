/*
 * Connects the settings screen to the settings and services behind it. Each OnEnabled reads what
 * applies, then subscribes to the commands for as long as the view model is enabled. The switches
 * write to SettingsData, and the displayed values follow from there. Restoring purchases is tied
 * to the activation that started it, and closing saves before it hides the screen.
 */
#include "game/hud/settings/SettingsScreen.h"

#include "game/core/commands/CommandsFactory.h"
#include "game/core/debug/DebugModeInitializer.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/version/AppVersionProvider.h"
#include "game/hud/settings/SettingsCommands.h"
#include "partners/MoravelSdk.h"

#include <algorithm>

namespace KV
{

namespace
{

struct QualityStep
{
    const char* Name;
    float RenderScale;
};

/// The best one first.
class QualitySteps
{
public:
    // With limits of 0.5 and 1 the scales are 1, 0.75 and 0.5. They are copied, so an instance
    // does not follow later changes of the limits.
    explicit QualitySteps(const SettingsData& settings)
        : steps{
              {"@Settings/QualityHigh", settings.MaxRenderScale.Value()},
              {"@Settings/QualityMedium", Lerp(settings.MinRenderScale.Value(), settings.MaxRenderScale.Value(), 0.5f)},
              {"@Settings/QualityLow", settings.MinRenderScale.Value()}}
    {}

    /// The one that comes closest: a save may hold any scale.
    std::size_t IndexOf(float scale) const
    {
        const auto distance = [&](const QualityStep& step) { return std::abs(step.RenderScale - scale); };
        // Within those limits 0.6 is 0.4, 0.15 and 0.1 away, which gives index 2. On a tie the
        // first one wins, so 0.875 counts as the best quality.
        return static_cast<std::size_t>(std::ranges::min_element(steps, {}, distance) - steps);
    }

    // The index wraps, so callers may pass IndexOf plus one: 3 leads back to 0.
    const QualityStep& operator[](std::size_t index) const { return steps[index % std::size(steps)]; }

private:
    QualityStep steps[3];
};

void Flip(Observable<bool>& value)
{
    value.Set(!value.Value());
}

} // namespace

SettingsScreenViewModel::SettingsScreenViewModel(UIFrame& uiFrame, SettingsData& settings,
                                                 LocalizationManager& localization, PersistenceManager& persistence,
                                                 Lazy<IIapPurchaseService> purchases, DebugModeInitializer& debugMode,
                                                 CommandsFactory& commands)
    : IsMusicEnabled(settings.IsMusicEnabled), IsSoundsEnabled(settings.IsSoundsEnabled),
      IsHapticEnabled(settings.IsHapticEnabled), IsHapticSupported(settings.IsHapticSupported),
      Quality(Map(
          settings.RenderScale,
          [steps = QualitySteps(settings)](float scale) { return LocalizedString(steps[steps.IndexOf(scale)].Name); })),
      uiFrame(uiFrame), settings(settings), localization(localization), persistence(persistence),
      purchases(std::move(purchases)), debugMode(debugMode), commands(commands)
{}

void SettingsScreenViewModel::OnEnabled()
{
    Version.Set(AppVersionProvider::Version());
    IsConsentApplicable.Set(Partners::MoravelSdk::Current().IsConsentApplicable());
    IsRestoreApplicable.Set(purchases->HasRestore());
    ShowLanguage();
    // SwitchLanguage only asks the manager for the next locale; the name on the screen changes
    // through this subscription.
    WhileEnabled(localization.LocaleChanged().Subscribe([this] { ShowLanguage(); }));
    ListenToSwitches();
    ListenToButtons();
}

void SettingsScreenViewModel::OnDisabled()
{
    // RestoreAsync leaves the flag alone once its activation is over, so it is cleared here for
    // the next one.
    isRestoring = false;
}

void SettingsScreenViewModel::ListenToSwitches()
{
    WhileEnabled(SwitchMusic.Subscribe([this] { Flip(settings.IsMusicEnabled); }));
    WhileEnabled(SwitchSounds.Subscribe([this] { Flip(settings.IsSoundsEnabled); }));
    WhileEnabled(SwitchHaptic.Subscribe([this] { Flip(settings.IsHapticEnabled); }));
    WhileEnabled(SwitchLanguage.Subscribe([this] { localization.TakeNextLocale(); }));
    WhileEnabled(SwitchQuality.Subscribe([this] {
        const QualitySteps steps(settings);
        // A saved 0.6 counts as the lowest step, index 2, so the next is index 3, which wraps to
        // the best one.
        settings.RenderScale.Set(steps[steps.IndexOf(settings.RenderScale.Value()) + 1].RenderScale);
    }));
}

void SettingsScreenViewModel::ListenToButtons()
{
    // The lambdas capture the object behind this reference, not the local name, so that object
    // must outlive the subscriptions.
    auto& publisher = Partners::MoravelSdk::Current();
    WhileEnabled(RevokeConsent.Subscribe([&publisher] { publisher.RevokeConsent(); }));
    WhileEnabled(OpenPrivacyPolicy.Subscribe([&publisher] { publisher.OpenPrivacyPolicy(); }));
    WhileEnabled(OpenSupport.Subscribe([&publisher] { publisher.OpenSupport(""); }));
    WhileEnabled(RestorePurchases.Subscribe([this] { TryRestorePurchases(); }));
    WhileEnabled(ActivateDeveloperMode.Subscribe([this] { debugMode.Activate(); }));
    WhileEnabled(Close.Subscribe([this] { SaveAndClose(); }));
}

void SettingsScreenViewModel::ShowLanguage()
{
    Language.Set(localization.SelectedLocale().Name);
}

/// One at a time. After one that failed, the player has to come back to this screen.
void SettingsScreenViewModel::TryRestorePurchases()
{
    // The exchange tests and sets the flag in one go, so a second tap during a restore starts
    // nothing.
    if (!std::exchange(isRestoring, true)) Forget(RestoreAsync(Activity()), this);
}

Task<> SettingsScreenViewModel::RestoreAsync(Token activation)
{
    const IapRestoreResult restored = co_await purchases->RestoreAsync(activation);
    // OnDisabled has already cleared the flag by now, and a new activation may have set it for a
    // restore of its own. Clearing it here would let a second one start beside that.
    if (activation.IsCancelled()) co_return;
    isRestoring = false;
    if (restored.Result == RequirementResult::Succeeded)
        co_await commands.Create<ShowRestoreSuccessfulScreenCommand>()->ExecuteAsync();
}

void SettingsScreenViewModel::SaveAndClose()
{
    auto* const screen = uiFrame.Find<SettingsScreen>();
    // Without this a Close that comes while another screen is on top, or while the frame takes no
    // input, would save and hide again.
    if (!screen || uiFrame.Current() != screen || !uiFrame.IsInteractable.Value()) return;
    // Comes first, so that saving does not depend on how the hiding ends.
    persistence.Save();
    Forget(uiFrame.Hide(*screen), this);
}

} // namespace KV
