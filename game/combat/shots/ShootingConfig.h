#pragma once

#include "engine/audio/Haptics.h"
#include "engine/audio/SoundEvent.h"
#include "engine/scene/LayerMask.h"
#include "game/combat/shots/PlayerAimProcessingConfig.h"
#include "game/common/RangeValue.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// A finger moves a little while it lifts. What it does last is taken back when it is too short to be meant.
struct PlayerAimReleaseStabilizationConfig
{
    bool Enabled = true;
    float Window = 0.07f;    // seconds before the release
    float MaxTravel = 0.02f; // canvas heights

    BOOST_DESCRIBE_CLASS(PlayerAimReleaseStabilizationConfig, (), (Enabled, Window, MaxTravel), (), ())
};

/// The ticks that one feels and hears while the barrel turns.
struct PlayerAimFeedbackConfig
{
    float DegreesPerStep = 1;
    float MinInterval = 0.04f; // unscaled seconds
    HapticPreset Haptic = HapticPreset::LightImpact;
    std::shared_ptr<SoundEvent> Sound;

    BOOST_DESCRIBE_CLASS(PlayerAimFeedbackConfig, (), (DegreesPerStep, MinInterval, Haptic, Sound), (), ())
};

/// How everybody aims and shoots. Everybody reads it anew each time, so that changes show at once. Angles are degrees,
/// sensitivities degrees for a stroke as long as the canvas is high.
class ShootingConfig : public Asset
{
public:
    using Asset::Asset;

    LayerMask HitMask = LayerMask::None(); // what explosions reach

    // Where the barrel may point. While the restrictions don't pass, the player aims up and down only.
    Restrictions YawRestrictions;
    RangeValue PitchLimit{-80, 80};
    RangeValue YawLimit{-45, 45};
    RangeValue PitchDisplayRange{-80, 80}; // of the marks on the screen

    // Where it points before somebody aims, and returns to after the shot. At a speed of 0 it stays.
    float InitialAimPitch = 0, InitialAimYaw = 0;
    float AimReturnSpeed = 0; // degrees per second

    // From the finger to the barrel.
    float PitchSensitivity = 90, YawSensitivity = 180;
    RangeValue AimAccelerationSpeedRange{0.15f, 1}; // canvas heights per second
    RangeValue AimSensitivityMultiplierRange{1, 2}; // at the ends of that range
    float AimSpeedSmoothingDuration = 0.04f;
    std::shared_ptr<IPlayerAimProcessingConfig> AimProcessing = std::make_shared<PlayerAimDirectConfig>();
    PlayerAimReleaseStabilizationConfig AimReleaseStabilization;
    PlayerAimFeedbackConfig AimFeedback;

    /// A shorter touch aims without firing.
    float ShotPreparationDuration = 0.5f;

    // The drawn arcs, in metres of their path and seconds of flight.
    bool ShowPreparationProgress = true; // the arc grows until the shot is ready
    float PreviewMaxDistance = 100;
    float ReferencePreviewMaxDistance = 100;
    bool HideReferenceWhenCurrentHighlighted = true;
    float PreviewSampleInterval = 0.05f;

    /// Empty when all is well.
    std::string GetFault() const;

    static void Mark(Marks<ShootingConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(ShootingConfig, (Asset),
                         (HitMask, YawRestrictions, PitchLimit, YawLimit, PitchDisplayRange, InitialAimPitch,
                          InitialAimYaw, AimReturnSpeed, PitchSensitivity, YawSensitivity, AimAccelerationSpeedRange,
                          AimSensitivityMultiplierRange, AimSpeedSmoothingDuration, AimProcessing,
                          AimReleaseStabilization, AimFeedback, ShotPreparationDuration, ShowPreparationProgress,
                          PreviewMaxDistance, ReferencePreviewMaxDistance, HideReferenceWhenCurrentHighlighted,
                          PreviewSampleInterval),
                         (), ())
};

} // namespace KV
