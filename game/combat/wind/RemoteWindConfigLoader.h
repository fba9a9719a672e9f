#pragma once

#include "game/combat/wind/WindConfig.h"
#include "game/core/remote/RemoteConfigLoader.h"

namespace KV::Skarnhold
{

/// A document decides about all of it: what it doesn't name is none or 0.
struct RemoteWindConfigData
{
    Restrictions ActivityRestrictions;
    float WindyLevelProbability = 0;
    float MaximumYawDeflectionDegrees = 0;
    float ReferenceDeflectionDistance = 0;
    bool ApplyWindToTrajectoryPreview = false;
    WindWeathers Weathers;
};
BOOST_DESCRIBE_STRUCT(RemoteWindConfigData, (),
                      (ActivityRestrictions, WindyLevelProbability, MaximumYawDeflectionDegrees,
                       ReferenceDeflectionDistance, ApplyWindToTrajectoryPreview, Weathers))

class RemoteWindConfigLoader : public RemoteConfigLoader<RemoteWindConfigData>
{
public:
    explicit RemoteWindConfigLoader(WindConfig& config) : config(config) {}

    std::string DataSource() const override { return Documents().Wind; }

protected:
    RemoteWindConfigData GetDefaultConfig() const override
    {
        return {config.ActivityRestrictions,         config.WindyLevelProbability,
                config.MaximumYawDeflectionDegrees,  config.ReferenceDeflectionDistance,
                config.ApplyWindToTrajectoryPreview, config.Weathers};
    }

    void LoadRemoteData(const RemoteWindConfigData& data) override
    {
        config.ActivityRestrictions = data.ActivityRestrictions;
        config.WindyLevelProbability = data.WindyLevelProbability;
        config.MaximumYawDeflectionDegrees = data.MaximumYawDeflectionDegrees;
        config.ReferenceDeflectionDistance = data.ReferenceDeflectionDistance;
        config.ApplyWindToTrajectoryPreview = data.ApplyWindToTrajectoryPreview;
        config.Weathers = data.Weathers;
    }

private:
    WindConfig& config;
};

} // namespace KV::Skarnhold
