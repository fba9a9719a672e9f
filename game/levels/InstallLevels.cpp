/*
 * Fills the builder with what picks, loads and restricts levels. Five configs are loaded on the
 * spot and handed over as finished objects; the rest is registered by type, for the scope to
 * create. Several of those types also go by a role such as IGameEntryPointLoadable, ISavable or
 * IRestrictionProcessor, so that whoever gathers that role needs no knowledge of their classes.
 */
#include "game/levels/InstallLevels.h"

#include "engine/data/Assets.h"
#include "game/levels/LevelLoadFlow.h"
#include "game/levels/LevelLoader.h"
#include "game/levels/LevelRestrictions.h"
#include "game/levels/LevelSceneController.h"
#include "game/levels/LevelsDataManager.h"
#include "game/levels/LevelsProgressionConfig.h"
#include "game/levels/RemoteConfig.h"
#include "game/levels/RemoteLevelsProgressionConfigLoader.h"
#include "game/levels/analytics/GameAnalyticsMetaInfoProvider.h"
#include "game/levels/bots/BotMovementConfig.h"
#include "game/levels/bots/RemoteBotDifficultyConfigLoader.h"
#include "game/levels/opponents/MissionDifficultyService.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"
#include "game/levels/opponents/RemoteOpponentPoolsConfigLoader.h"
#include "game/levels/opponents/RemoteOpponentProgressionConfigLoader.h"

namespace KV
{

void InstallLevels(Builder& builder)
{
    // Load runs here, during registration, so the asset must already be reachable under this path
    // when the scope is being put together.
    builder.Use(Assets::Current().Load<LevelsConfig>("Configs/Levels"));
    builder.Use(Assets::Current().Load<LevelsProgressionConfig>("Configs/LevelsProgression"));
    builder.Use(Assets::Current().Load<RemoteConfig>("Configs/Remote"));
    builder.Use(Assets::Current().Load<OpponentProgressionConfig>("Configs/OpponentProgression"));
    builder.Add<RemoteLevelsProgressionConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteOpponentPoolsConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteOpponentProgressionConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Add<RemoteBotDifficultyConfigLoader>().As<IGameEntryPointLoadable>();
    builder.Use(Assets::Current().Load<BotMovementConfig>("Configs/BotMovement"));
    builder.Add<OpponentProgressionProvider>();
    builder.Add<MissionDifficultyService>().As<ISavable>();
    builder.Add<LevelsDataManager>().As<ISavable>();
    // One instance has to serve both names: LevelLoadFlow asks for the class itself,
    // LevelEntryPoint for ILevelSceneProvider, whose SceneUnloading event must come from the
    // loader that unloads its scene.
    builder.Add<LevelLoader>().As<ILevelSceneProvider>();
    builder.Add<RuntimeLevelSpoofer>();
    builder.Add<LevelLoadFlow>();
    builder.Add<LevelSceneController>();
    builder.Add<LevelPassedRestrictionProcessor>().As<IRestrictionProcessor>();
    builder.Add<LevelModeRestrictionProcessor>().As<IRestrictionProcessor>();
    builder.Add<GameAnalyticsMetaInfoProvider>();
}

} // namespace KV
