#include "game/campaign/CampaignTypes.h"

#include "game/campaign/StartGameplayScreen.h"

namespace KV
{

void RegisterCampaignTypes(Engine::TypeRegistry& types)
{
    types.Add<StartGameplayScreenViewModel>();
    types.Add<StartGameplayScreen>();
}

} // namespace KV
