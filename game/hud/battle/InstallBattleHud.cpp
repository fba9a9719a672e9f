#include "game/hud/battle/InstallBattleHud.h"

#include "game/battle/InstallBattle.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/toasts/GameplayToastDetectionSystem.h"

namespace KV
{

void InstallBattleHud(Builder& battle)
{
    InstallEmoji(battle);
    battle.Add<GameplayToastPresenter>();
    battle.Add<GameplayToastDetectionSystem>().As<IGameplaySubSystem>();
    battle.Add<GameplayScreenViewModel>();
}

} // namespace KV
