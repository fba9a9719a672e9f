/*
 * Makes a spawn request from a name, a number and a health, with a config built on the spot. The
 * number decides the role, the person's name and the avatar together, so index 2 is "Opponent 2"
 * with avatar 2.
 */
#include "game/rehearsal/VehicleRequest.h"

#include "engine/data/Assets.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/entities/GameEntityConfig.h"

#include <fmt/format.h>

namespace KV
{

GameEntitySpawnRequest RequestVehicle(const std::string& name, int index, int health, EntitySpawnPose pose)
{
    const bool isPlayer = index == 0;
    auto config = std::make_shared<VehicleConfig>(name);
    config->Model = ResourceReference<GameEntityScope>("Vehicles/" + name);
    const Observable<std::string> person{isPlayer ? "Player" : fmt::format("Opponent {}", index)};
    const Observable<std::shared_ptr<AvatarConfig>> avatar{
        Assets::Current().Load<AvatarsConfig>("Configs/Avatars")->GetByNumber(index)};
    auto identity = std::make_shared<EntityIdentityData>(index, isPlayer, person, avatar, health);
    // The same health goes into the stats and the identity, so that both begin alike.
    return {std::move(config), GameEntityStats{health}, std::move(identity),
            isPlayer ? GameEntityRole::Player : GameEntityRole::Opponent, pose};
}

} // namespace KV
