#pragma once

#include "game/core/granting/GameContentGrantingSystem.h"

#include <string>

namespace KV
{

/// The player owns this vehicle from now on.
class VehicleOwnershipContent : public IRestorableGameContent
{
public:
    VehicleOwnershipContent() = default;

    explicit VehicleOwnershipContent(std::string vehicleId) : VehicleId(std::move(vehicleId)) {}

    std::string VehicleId;

    BOOST_DESCRIBE_CLASS(VehicleOwnershipContent, (IRestorableGameContent), (VehicleId), (), ())
};

/// The player owns this kind of projectile from now on.
class ProjectileOwnershipContent : public IRestorableGameContent
{
public:
    ProjectileOwnershipContent() = default;

    explicit ProjectileOwnershipContent(std::string projectileId) : ProjectileId(std::move(projectileId)) {}

    std::string ProjectileId;

    BOOST_DESCRIBE_CLASS(ProjectileOwnershipContent, (IRestorableGameContent), (ProjectileId), (), ())
};

} // namespace KV
