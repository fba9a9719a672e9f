#pragma once

#include "engine/audio/Haptics.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Lets the player feel something.
class HapticsPlayer
{
public:
    void Play(HapticPreset preset) const { PlayPreset(preset); }

    /// For those who have no services.
    static void PlayPreset(HapticPreset preset) { Haptics::Current().Play(preset); }
};

/// Does so when an authored event says it.
class HapticPresetPlayer : public Component
{
public:
    void Play() { HapticsPlayer::PlayPreset(preset); }

private:
    HapticPreset preset = HapticPreset::LightImpact;

    BOOST_DESCRIBE_CLASS(HapticPresetPlayer, (Component), (Play), (), (preset))
};

} // namespace KV
