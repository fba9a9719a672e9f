/*
 * Carries the remotely tunable part of ShootingConfig in both directions: out of the live
 * configuration as defaults, and back into the same object when data arrives. Both methods have to
 * cover the same fields.
 */
#include "game/combat/RemoteShootingConfigLoader.h"

namespace KV::Skarnhold
{

RemoteShootingConfigData RemoteShootingConfigLoader::GetDefaultConfig() const
{
    // Filled by position, so the order must be that of the struct's fields. Five floats in a row
    // would change places without a word from the compiler.
    return {config.YawRestrictions,
            config.InitialAimPitch,
            config.InitialAimYaw,
            config.AimReturnSpeed,
            config.PitchSensitivity,
            config.YawSensitivity,
            config.AimProcessing,
            config.AimReleaseStabilization,
            config.AimFeedback.DegreesPerStep,
            config.PreviewMaxDistance,
            config.ReferencePreviewMaxDistance,
            config.HideReferenceWhenCurrentHighlighted};
}

void RemoteShootingConfigLoader::LoadRemoteData(const RemoteShootingConfigData& data)
{
    Override(config.YawRestrictions, data.YawRestrictions);
    Override(config.InitialAimPitch, data.InitialAimPitch);
    Override(config.InitialAimYaw, data.InitialAimYaw);
    Override(config.AimReturnSpeed, data.AimReturnSpeed);
    Override(config.PitchSensitivity, data.PitchSensitivity);
    Override(config.YawSensitivity, data.YawSensitivity);
    // A null pointer means that nothing was sent, so the present processing stays and can't be
    // removed remotely.
    if (data.AimProcessing) config.AimProcessing = data.AimProcessing;
    Override(config.AimReleaseStabilization, data.AimReleaseStabilization);
    Override(config.AimFeedback.DegreesPerStep, data.AimFeedbackDegreesPerStep);
    Override(config.PreviewMaxDistance, data.PreviewMaxDistance);
    Override(config.ReferencePreviewMaxDistance, data.ReferencePreviewMaxDistance);
    Override(config.HideReferenceWhenCurrentHighlighted, data.HideReferenceWhenCurrentHighlighted);
}

} // namespace KV::Skarnhold
