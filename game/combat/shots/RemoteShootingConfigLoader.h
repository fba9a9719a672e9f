/*
 * Lays remote values over a `ShootingConfig`. `RemoteFieldsLoader` does the general part; the step
 * of the aim feedback lies deeper, inside `AimFeedback`, so it is carried by hand in both
 * directions: into the defaults, and from the loaded data back into the config.
 */
#pragma once

#include "game/combat/shots/ShootingConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

struct RemoteShootingConfigData
{
    // An empty optional differs from a value of 0 or false. For `AimProcessing`, null is the empty
    // state.
    std::optional<Restrictions> YawRestrictions;
    std::optional<float> InitialAimPitch, InitialAimYaw, AimReturnSpeed, PitchSensitivity, YawSensitivity;
    std::shared_ptr<IPlayerAimProcessingConfig> AimProcessing;
    std::optional<PlayerAimReleaseStabilizationConfig> AimReleaseStabilization;
    std::optional<float> AimFeedbackDegreesPerStep, PreviewMaxDistance, ReferencePreviewMaxDistance;
    std::optional<bool> HideReferenceWhenCurrentHighlighted;
};
// Reflection sees what is listed here, so a new field needs its entry, too.
BOOST_DESCRIBE_STRUCT(RemoteShootingConfigData, (),
                      (YawRestrictions, InitialAimPitch, InitialAimYaw, AimReturnSpeed, PitchSensitivity,
                       YawSensitivity, AimProcessing, AimReleaseStabilization, AimFeedbackDegreesPerStep,
                       PreviewMaxDistance, ReferencePreviewMaxDistance, HideReferenceWhenCurrentHighlighted))

class RemoteShootingConfigLoader : public RemoteFieldsLoader<RemoteShootingConfigData, ShootingConfig,
                                                             &RemoteShootingConfigData::AimFeedbackDegreesPerStep>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().Shooting; }

protected:
    RemoteShootingConfigData GetDefaultConfig() const override
    {
        RemoteShootingConfigData data = RemoteFieldsLoader::GetDefaultConfig();
        data.AimFeedbackDegreesPerStep = config.AimFeedback.DegreesPerStep;
        return data;
    }

    void LoadRemoteData(const RemoteShootingConfigData& data) override
    {
        RemoteFieldsLoader::LoadRemoteData(data);
        Override(config.AimFeedback.DegreesPerStep, data.AimFeedbackDegreesPerStep);
        // Comes after the loading, so that it works on the new sensitivities. Their marks in
        // `ShootingConfig` run from 10 to 1000.
        Limit(&ShootingConfig::PitchSensitivity, &ShootingConfig::YawSensitivity);
    }
};

} // namespace KV
