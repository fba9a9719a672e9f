#pragma once

#include "engine/core/Math.h"
#include "voxels/damage/VoxelDamageRequest.h"

namespace Cindrel
{

/// Gives each piece of debris of one hit its direction:
///
///     const VoxelScatter scatter(profile, request.Impact, request.Shape);
///     Vec3 way = scatter.DirectionAt(place);
class VoxelScatter
{
public:
    VoxelScatter(const VoxelScatterProfileDefinition& profile, const DamageImpact& impact, const DamageShape& shape);

    /// Of unit length. Draws two random numbers, or none without jitter.
    Engine::Vec3 DirectionAt(Engine::Vec3 worldPosition) const;

private:
    Engine::Vec3 Jitter(Engine::Vec3 direction) const;
    Engine::Vec3 ClampToCone(Engine::Vec3 direction) const;

    bool isCone;
    Engine::Vec3 axis;
    Engine::Vec3 origin; // from which everything flies away
    float coneCosine = 1, coneSine = 0;
    float jitterCosine = 1;
};

} // namespace Cindrel
