#include "game/levels/InstallLevels.h"

#include "engine/data/Assets.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelsProgressionProvider.h"
#include "game/levels/RemoteConfig.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"

namespace KV
{

void InstallLevels(Builder& builder)
{
    builder.Use(Assets::Current().Load<LevelsConfig>("Configs/Levels"));
    builder.Use(Assets::Current().Load<RemoteConfig>("Configs/Remote"));
    builder.Use(Assets::Current().Load<OpponentProgressionConfig>("Configs/OpponentProgression"));
    builder.Add<OpponentProgressionProvider>();
    builder.Add<MissionDifficultyService>().As<ISavable>();
    builder.Add<LevelsProgressionProvider>().As<ILevelSetupProvider>();
    builder.Add<LevelLoader>().As<ILevelSceneProvider>();
}

} // namespace KV
