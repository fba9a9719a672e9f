#pragma once

#include "engine/core/Subscription.h"
#include "engine/inject/Roles.h"
#include "game/core/settings/SettingsData.h"

#include <vector>

namespace KV
{

class AudioManager;
class HapticsPlayer;

/// Makes the game follow its settings.
class SettingsController : public IInitializable, public IDisposable
{
public:
    SettingsController(SettingsData& data, AudioManager& audioManager, HapticsPlayer& haptics)
        : data(data), audioManager(audioManager), haptics(haptics)
    {}

    /// Looks what the device can do. Vibration begins switched on where there is any.
    void Initialize() override;
    void Dispose() override;

private:
    void SwitchHaptic(bool isEnabled);

    SettingsData& data;
    AudioManager& audioManager;
    HapticsPlayer& haptics;
    std::vector<Subscription> subscriptions;
};

} // namespace KV
