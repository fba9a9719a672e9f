#pragma once

#include "engine/async/Task.h"
#include "engine/core/Living.h"
#include "engine/data/Marks.h"

struct _SDL_GameController;

namespace Engine
{

enum class HapticPreset
{
    None = -1,
    LightImpact,
    MediumImpact,
    HeavyImpact,
    RigidImpact,
    SoftImpact,
    Success,
    Failure
};
BOOST_DESCRIBE_ENUM(HapticPreset, None, LightImpact, MediumImpact, HeavyImpact, RigidImpact, SoftImpact, Success,
                    Failure)

/// Lets the player feel what happens. A game controller that can rumble plays it. With or without one, the counter and
/// the last preset tell what the game has asked for.
class Haptics : public Living
{
public:
    static Haptics& Current();

    ~Haptics() override;

    /// Looks for a device. Until then, nothing is played.
    void Initialize();

    /// Switched off, nothing is felt.
    bool OutputEnabled = true;

    // What the device can do.
    bool IsVersionSupported() const { return IsAttached(); }

    bool HapticsEnabled() const { return IsAttached(); }

    bool MeetsAdvancedRequirements() const { return IsAttached(); }

    bool CanLoop() const { return IsAttached(); }

    void Play(HapticPreset preset);

    HapticPreset LastPreset() const { return lastPreset; }

    int PlayCount() const { return playCount; }

private:
    bool IsAttached() const;
    Task<> Rumble(HapticPreset preset);

    _SDL_GameController* controller = nullptr; // perhaps pulled out since
    HapticPreset lastPreset = HapticPreset::None;
    int playCount = 0;
};

} // namespace Engine
