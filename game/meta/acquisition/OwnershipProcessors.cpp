/*
 * Carries out ownership rewards by passing them to the managers that store what the player has.
 * Each processor answers false for content of another type and leaves it untouched, and true once
 * it has handled its own.
 */
#include "game/meta/acquisition/OwnershipProcessors.h"

namespace KV
{

bool VehicleOwnershipContentProcessor::TryProcess(const IGameContent& content, IGameContentHandler&, std::string_view)
{
    const auto* ownership = dynamic_cast<const VehicleOwnershipContent*>(&content);
    if (!ownership) return false;
    vehicles.GrantOwnership(ownership->VehicleId);
    return true;
}

bool ProjectileOwnershipContentProcessor::TryProcess(const IGameContent& content, IGameContentHandler&,
                                                     std::string_view)
{
    const auto* ownership = dynamic_cast<const ProjectileOwnershipContent*>(&content);
    if (!ownership) return false;
    // Lives until the return, so that listeners hear of the grant only after the signs on equipped
    // projectiles have been cleared.
    const NotificationDeferral deferral = projectiles.DeferNotifications();
    if (projectiles.GrantOwnership(ownership->ProjectileId)) vehicles.ClearEquippedProjectilesNewState();
    return true;
}

} // namespace KV
