#pragma once

#include "engine/core/Observable.h"
#include "game/core/save/SaveData.h"
#include "game/core/settings/SettingsConfig.h"

namespace KV
{

/// What the player has set on this device. Whoever changes a value here changes the game: SettingsController follows.
class SettingsData : public ISavable
{
public:
    explicit SettingsData(const SettingsConfig& config)
        : MinRenderScale(config.MinRenderScale), MaxRenderScale(config.MaxRenderScale)
    {}

    Observable<float> RenderScale{1};
    Observable<bool> IsSoundsEnabled{true}, IsMusicEnabled{true}, IsHapticEnabled{false};

    Observable<float> MinRenderScale, MaxRenderScale;
    Observable<bool> IsHapticSupported{false}; // by the device

    /// The language, which lies in the same section, belongs to somebody else.
    void Load(const SaveData& data) override;
    void Save(SaveData& data) override;
};

} // namespace KV
