/*
 * Sorts the player's projectiles by group and then by unlock level. Get works out both keys once
 * for each projectile and sorts them together with pointers into the manager's data, so the list
 * owns nothing.
 */
#include "game/hangar/ammo/ProjectileListOrder.h"

#include "game/meta/acquisition/PlayerLevelRestriction.h"

namespace KV
{

std::vector<PlayerProjectileData*> ProjectileListOrder::Get() const
{
    struct Place
    {
        Group Group;
        int Level;
        PlayerProjectileData* Projectile;
    };

    std::vector<Place> places;
    for (const auto& projectile : projectiles.Data())
        places.push_back({GetGroup(*projectile), GetUnlockLevel(*projectile), projectile.get()});
    // The pair compares the group first, in the order of the enum: an owned one of level 7
    // precedes an available one of level 2. Equals keep the order of the data.
    std::ranges::stable_sort(places, {}, [](const Place& place) { return std::pair(place.Group, place.Level); });

    std::vector<PlayerProjectileData*> order;
    std::ranges::transform(places, std::back_inserter(order), &Place::Projectile);
    return order;
}

ProjectileListOrder::Group ProjectileListOrder::GetGroup(const PlayerProjectileData& projectile) const
{
    // Ownership is asked first, so one that he has never counts as locked, whatever its gates say.
    if (projectile.IsOwned().Value()) return Group::Owned;
    return acquisition.Evaluate(ContentKey::Projectile(projectile.Id())).IsLocked() ? Group::Locked : Group::Available;
}

int ProjectileListOrder::GetUnlockLevel(const PlayerProjectileData& projectile) const
{
    return PlayerLevelRestriction::GetRequiredLevel(settings.GetProjectile(projectile.Id())->Acquisition.Gates);
}

} // namespace KV
