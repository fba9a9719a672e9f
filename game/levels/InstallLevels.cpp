#include "game/levels/InstallLevels.h"

#include "engine/data/Assets.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelsProgressionProvider.h"
#include "game/levels/RemoteConfig.h"

namespace KV
{

void InstallLevels(Builder& builder)
{
    builder.Use(Assets::Current().Load<LevelsConfig>("Configs/Levels"));
    builder.Use(Assets::Current().Load<RemoteConfig>("Configs/Remote"));
    builder.Add<LevelsProgressionProvider>().As<ILevelSetupProvider>();
    builder.Add<LevelLoader>().As<ILevelSceneProvider>();
}

} // namespace KV
