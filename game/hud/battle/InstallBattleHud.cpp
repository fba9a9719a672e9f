/*
 * Registers the parts of the battle's display in its builder, with one target indicator for each
 * opponent that has an EntityViewModel.
 */
#include "game/hud/battle/InstallBattleHud.h"

#include "game/battle/InstallBattle.h"
#include "game/combat/entities/EntityViewModel.h"
#include "game/hud/GameplayScreen.h"
#include "game/hud/battle/OpponentTargetIndicatorViewModel.h"
#include "game/hud/toasts/GameplayToastDetectionSystem.h"

namespace KV
{

void InstallBattleHud(Builder& battle, const GameplayRoster& roster)
{
    // Others are left out because the indicator resolves an EntityViewModel in its constructor.
    for (const Ref<GameEntityScope>& opponent : roster.Opponents())
        if (opponent->TryResolve<EntityViewModel>())
            battle.Add<OpponentTargetIndicatorViewModel>().With(*opponent).As<IGameplaySubSystem>();
    InstallEmoji(battle);
    battle.Add<GameplayToastPresenter>();
    battle.Add<GameplayToastDetectionSystem>().As<IGameplaySubSystem>();
    battle.Add<GameplayScreenViewModel>();
}

} // namespace KV
