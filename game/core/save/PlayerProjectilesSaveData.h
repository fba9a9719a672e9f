#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>

namespace KV
{

struct ProjectileProgressSaveData
{
    bool Owned = false, IsNew = false;
    bool Revealed = false; // was shown as something to come, or owned
    int Step = 0;

    bool operator==(const ProjectileProgressSaveData&) const = default;
};
BOOST_DESCRIBE_STRUCT(ProjectileProgressSaveData, (), (Owned, IsNew, Revealed, Step))

struct PlayerProjectilesSaveData
{
    bool Initialized = false; // a new player has none of it
    OrderedMap<std::string, ProjectileProgressSaveData> Projectiles;
};
BOOST_DESCRIBE_STRUCT(PlayerProjectilesSaveData, (), (Initialized, Projectiles))

} // namespace KV
