#pragma once

#include "engine/data/Asset.h"

#include <boost/describe/enum.hpp>
#include <cstdint>

namespace Cindrel
{

enum class VoxelScatterMode : std::uint8_t
{
    Radial, // away from the hit
    Cone    // the same within a cone
};
BOOST_DESCRIBE_ENUM(VoxelScatterMode, Radial, Cone)

enum class VoxelScatterConeAxis : std::uint8_t
{
    WorldNormal,   // out of the surface
    WorldDirection // onwards with the shot
};
BOOST_DESCRIBE_ENUM(VoxelScatterConeAxis, WorldNormal, WorldDirection)

/// Where to debris flies from a hit; see VoxelScatter.
class VoxelScatterProfileDefinition : public Engine::Asset
{
public:
    using Asset::Asset;

    VoxelScatterMode Mode = VoxelScatterMode::Radial;
    VoxelScatterConeAxis ConeAxis = VoxelScatterConeAxis::WorldNormal;
    float ConeHalfAngle = 35;  // degrees, up to 90
    float DirectionJitter = 5; // the same; how far each piece strays from its direction

    static void Mark(Engine::Marks<VoxelScatterProfileDefinition>& marks);

private:
    BOOST_DESCRIBE_CLASS(VoxelScatterProfileDefinition, (Asset), (Mode, ConeAxis, ConeHalfAngle, DirectionJitter), (),
                         ())
};

} // namespace Cindrel
