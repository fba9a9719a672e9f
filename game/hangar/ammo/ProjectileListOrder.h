#pragma once

#include "game/meta/acquisition/ContentAcquisitionService.h"

namespace KV
{

/// The order in which every list shows the player's projectiles: those that he has, those that he can get, and the
/// rest, each by the level from which on he can.
class ProjectileListOrder
{
public:
    enum class Group
    {
        Owned,
        Available, // perhaps for more than he has
        Locked
    };

    ProjectileListOrder(PlayerProjectileDataManager& projectiles, MetaProgressionConfigProvider& settings,
                        ContentAcquisitionService& acquisition)
        : projectiles(projectiles), settings(settings), acquisition(acquisition)
    {}

    std::vector<PlayerProjectileData*> Get() const;

    Group GetGroup(const PlayerProjectileData& projectile) const;

    /// 0 where no level is asked for.
    int GetUnlockLevel(const PlayerProjectileData& projectile) const;

private:
    PlayerProjectileDataManager& projectiles;
    MetaProgressionConfigProvider& settings;
    ContentAcquisitionService& acquisition;
};

} // namespace KV
