#include "game/rehearsal/VehicleRequest.h"

#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityConfig.h"

namespace KV
{

GameEntitySpawnRequest RequestVehicle(const std::string& name, int index, int health, EntitySpawnPose pose)
{
    const bool isPlayer = index == 0;
    auto config = std::make_shared<VehicleConfig>(name);
    config->Model = ResourceReference<GameEntityScope>("Vehicles/" + name);
    auto identity = std::make_shared<EntityIdentityData>(index, isPlayer, ReadOnly<std::string>(),
                                                         ReadOnly<std::shared_ptr<AvatarConfig>>(), 0);
    return {std::move(config), GameEntityStats{health}, std::move(identity),
            isPlayer ? GameEntityRole::Player : GameEntityRole::Opponent, pose};
}

} // namespace KV
