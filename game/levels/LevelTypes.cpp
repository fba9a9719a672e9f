/*
 * Makes the data types of the levels known to the type registry: configurations, opponent
 * selectors, restrictions, the scope component and the result screens. Where a type can judge its
 * own values, its fault function is handed over along with it. The restrictions are entered here,
 * but not their processors, which hold references to services rather than data.
 */
#include "game/levels/LevelTypes.h"

#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelRestrictions.h"
#include "game/levels/LevelScope.h"
#include "game/levels/LevelsConfig.h"
#include "game/levels/LevelsProgressionConfig.h"
#include "game/levels/RemoteConfig.h"
#include "game/levels/bots/BotMovementConfig.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"

namespace KV
{

void RegisterLevelTypes(Engine::TypeRegistry& types)
{
    types.Add<LevelConfig>();
    types.Add<LevelsConfig>();
    // It has no Check of its own, because ValidateConfiguration also needs the LevelsConfig;
    // CheckLevels brings the two together.
    types.Add<LevelsProgressionConfig>();
    types.Add<OpponentProgressionConfig>().Check(&OpponentProgressionConfig::GetFault);
    types.Add<OpponentNamesPoolConfig>().Check(&OpponentNamesPoolConfig::GetFault);
    types.Add<OpponentPoolConfig>().Check(&OpponentPoolConfig::GetFault);
    types.Add<WeightedOpponentBotSelector>();
    types.Add<AdaptiveOpponentBotSelector>();
    types.Add<BotDifficultyConfig>().Check(&BotDifficultyConfig::GetFault);
    types.Add<BotAimStyleConfig>().Check(&BotAimStyleConfig::GetFault);
    types.Add<BotDrivingStyleConfig>().Check(&BotDrivingStyleConfig::GetFault);
    types.Add<BotMovementConfig>();
    types.Add<BotProjectileSwitchConfig>().Check(&BotProjectileSwitchConfig::GetFault);
    types.Add<LevelModeRestriction>();
    types.Add<LevelPassedRestriction>();
    types.Add<LevelScope>();
    types.Add<GameResultScreenViewModel>();
    types.Add<WinGameScreen>();
    types.Add<LoseGameScreen>();
    types.Add<RemoteConfig>().Check(&RemoteConfig::GetValidationError);
}

} // namespace KV
