/*
 * Registers what the campaign needs between battles: the provider that sets up the next level, the
 * queue of start commands and the bottom menu.
 */
#include "game/campaign/InstallCampaign.h"

#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/LevelsProgressionProvider.h"
#include "game/campaign/menu/BottomMenuController.h"

namespace KV
{

void InstallCampaign(Builder& builder)
{
    builder.Add<LevelsProgressionProvider>().As<ILevelSetupProvider>();
    builder.Add<LevelStartCommandQueue>();
    builder.Add<BottomMenuViewModel>();
    builder.Add<BottomMenuController>();
}

} // namespace KV
