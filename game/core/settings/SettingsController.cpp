/*
 * Sets up the device and then passes each change of a setting on to what it governs: render scale
 * to the pipeline, sounds and music to the audio manager, vibration to the haptics. The
 * subscriptions carry all of this, so settings have an effect from Initialize() until Dispose().
 */
#include "game/core/settings/SettingsController.h"

#include "engine/host/Application.h"
#include "engine/render/PipelineSettings.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/HapticsPlayer.h"

namespace KV
{

void SettingsController::Initialize()
{
    Application::Current().Device().KeepAwake(true);

    Haptics& device = Haptics::Current();
    device.Initialize();
    // One answer serves three times: as the output switch, as what the settings show as supported,
    // and as the first value of the player's choice.
    device.OutputEnabled = device.MeetsAdvancedRequirements();
    data.IsHapticSupported.Set(device.OutputEnabled);
    data.IsHapticEnabled.Set(device.OutputEnabled);

    subscriptions.push_back(
        data.RenderScale.Subscribe([](float scale) { PipelineSettings::Current().RenderScale = scale; }));
    subscriptions.push_back(
        data.IsSoundsEnabled.Subscribe([this](bool isEnabled) { audioManager.MuteSounds(!isEnabled); }));
    subscriptions.push_back(
        data.IsMusicEnabled.Subscribe([this](bool isEnabled) { audioManager.MuteMusic(!isEnabled); }));
    subscriptions.push_back(data.IsHapticEnabled.Subscribe([this](bool isEnabled) { SwitchHaptic(isEnabled); }));
}

void SettingsController::Dispose()
{
    // The handlers hold a pointer to this controller, so they must not outlive it.
    subscriptions.clear();
}

/// The player feels at once what he has switched on.
void SettingsController::SwitchHaptic(bool isEnabled)
{
    bool& output = Haptics::Current().OutputEnabled;
    // A choice of "on" has no effect on a device without support: true && false leaves the output
    // off.
    output = isEnabled && data.IsHapticSupported.Value();
    if (output) haptics.Play(HapticPreset::LightImpact);
}

} // namespace KV
