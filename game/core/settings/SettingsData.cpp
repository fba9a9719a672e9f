/*
 * Carries the player's settings between the observables and their section of the save. Loading
 * goes through Set(), and saving marks the section as written.
 */
#include "game/core/settings/SettingsData.h"

#include <algorithm>

namespace KV
{

void SettingsData::Load(const SaveData& data)
{
    const SettingsSaveData& saved = data.Settings;
    // Before the first Save() the section holds only false and 0, which would switch everything
    // off.
    if (!saved.IsValid) return;
    // With limits of 0.4 and 1, a saved 0.2 becomes 0.4. The minimum must not exceed the maximum,
    // as std::clamp requires.
    if (saved.RenderScale > 0) // a damaged one is 0
        RenderScale.Set(std::clamp(saved.RenderScale, MinRenderScale.Value(), MaxRenderScale.Value()));
    IsSoundsEnabled.Set(saved.IsSoundsEnabled);
    IsMusicEnabled.Set(saved.IsMusicEnabled);
    IsHapticEnabled.Set(saved.IsHapticEnabled);
}

void SettingsData::Save(SaveData& data)
{
    SettingsSaveData& saved = data.Settings;
    saved.RenderScale = RenderScale.Value();
    saved.IsSoundsEnabled = IsSoundsEnabled.Value();
    saved.IsMusicEnabled = IsMusicEnabled.Value();
    saved.IsHapticEnabled = IsHapticEnabled.Value();
    saved.IsValid = true;
}

} // namespace KV
