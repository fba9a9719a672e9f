#include "game/campaign/InstallCampaign.h"

#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/LevelsProgressionProvider.h"

namespace KV
{

void InstallCampaign(Builder& builder)
{
    builder.Add<LevelsProgressionProvider>().As<ILevelSetupProvider>();
    builder.Add<LevelStartCommandQueue>();
}

} // namespace KV
