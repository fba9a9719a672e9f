/*
 * Adds the start screen, the bottom menu and their view models to the type registry that the
 * caller hands in.
 */
#include "game/campaign/CampaignTypes.h"

#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"

namespace KV
{

void RegisterCampaignTypes(Engine::TypeRegistry& types)
{
    types.Add<StartGameplayScreenViewModel>();
    types.Add<StartGameplayScreen>();
    types.Add<MainMenuButtonViewModel>();
    types.Add<BottomMenuViewModel>();
    types.Add<BottomMenu>();
}

} // namespace KV
