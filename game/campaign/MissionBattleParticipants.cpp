#include "game/campaign/MissionBattleParticipants.h"

#include "engine/data/Assets.h"

namespace KV
{

std::vector<OpponentEntitySetup> MissionBattleParticipants::CreateOpponentSetups()
{
    return {{.EntityConfig = Assets::Current().Load<VehicleConfig>("Configs/Vehicles/Scout"), .Stats = {60}}};
}

} // namespace KV
