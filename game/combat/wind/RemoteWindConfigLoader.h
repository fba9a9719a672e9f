/*
 * Describes the wind fields that a remote document may set and names the document from which the
 * base loader takes them for WindConfig.
 */
#pragma once

#include "game/combat/wind/WindConfig.h"
#include "game/core/remote/RemoteFieldsLoader.h"

namespace KV
{

/// A document decides about all of it: what it doesn't name is none or 0.
struct RemoteWindConfigData
{
    Restrictions ActivityRestrictions;
    float WindyLevelProbability = 0;
    // Left out, this is 0 and not the 20 of WindSettings; WindConfig::GetFault refuses 0.
    float MaximumYawDeflectionDegrees = 0;
    float ReferenceDeflectionDistance = 0;
    bool ApplyWindToTrajectoryPreview = false;
    WindWeathers Weathers;
};
// A new field must be listed here too, or reflection won't find it.
BOOST_DESCRIBE_STRUCT(RemoteWindConfigData, (),
                      (ActivityRestrictions, WindyLevelProbability, MaximumYawDeflectionDegrees,
                       ReferenceDeflectionDistance, ApplyWindToTrajectoryPreview, Weathers))

class RemoteWindConfigLoader : public RemoteFieldsLoader<RemoteWindConfigData, WindConfig>
{
public:
    using RemoteFieldsLoader::RemoteFieldsLoader;

    std::string DataSource() const override { return Documents().Wind; }
};

} // namespace KV
