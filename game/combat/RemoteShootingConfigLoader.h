/*
 * Describes which shooting values can be set remotely, and the loader that applies them to a
 * ShootingConfig it doesn't own.
 */
#pragma once

#include "game/combat/ShootingConfig.h"
#include "game/core/remote/RemoteConfigLoader.h"

namespace KV::Skarnhold
{

// Each field can be absent, so that data may name just a few values. GetDefaultConfig relies on
// the order of declaration.
struct RemoteShootingConfigData
{
    std::optional<Restrictions> YawRestrictions;
    std::optional<float> InitialAimPitch, InitialAimYaw, AimReturnSpeed, PitchSensitivity, YawSensitivity;
    // Held by pointer because it is an interface with several possible kinds; null stands for
    // absence here.
    std::shared_ptr<IPlayerAimProcessingConfig> AimProcessing;
    std::optional<PlayerAimReleaseStabilizationConfig> AimReleaseStabilization;
    std::optional<float> AimFeedbackDegreesPerStep, PreviewMaxDistance, ReferencePreviewMaxDistance;
    std::optional<bool> HideReferenceWhenCurrentHighlighted;
};
// Reflection sees only the fields listed here, so a new one has to be added to this list as well.
BOOST_DESCRIBE_STRUCT(RemoteShootingConfigData, (),
                      (YawRestrictions, InitialAimPitch, InitialAimYaw, AimReturnSpeed, PitchSensitivity,
                       YawSensitivity, AimProcessing, AimReleaseStabilization, AimFeedbackDegreesPerStep,
                       PreviewMaxDistance, ReferencePreviewMaxDistance, HideReferenceWhenCurrentHighlighted))

class RemoteShootingConfigLoader : public RemoteConfigLoader<RemoteShootingConfigData>
{
public:
    explicit RemoteShootingConfigLoader(ShootingConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().Shooting; }

protected:
    RemoteShootingConfigData GetDefaultConfig() const override;
    void LoadRemoteData(const RemoteShootingConfigData& data) override;

private:
    // Changed in place, so whoever holds the same object sees the new values. It must outlive the
    // loader.
    ShootingConfig& config;
};

} // namespace KV::Skarnhold
