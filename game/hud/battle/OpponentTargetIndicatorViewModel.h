#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/GameplayRoster.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/combat/entities/EntityViewModel.h"

namespace KV
{

/// The arrow over one opponent: there while the player may act and the opponent lives.
class OpponentTargetIndicatorViewModel : public ViewModel, public IGameplaySubSystem, public IDisposable
{
public:
    OpponentTargetIndicatorViewModel(const GameEntityScope& opponent, const GameplayRoster& roster);

    ReadOnly<bool> IsVisible;

    /// From here on the opponent's own view shows it.
    void OnGameplayInitialized(GameplaySystem&) override;
    void Dispose() override;

private:
    Ref<EntityViewModel> view;

    BOOST_DESCRIBE_CLASS(OpponentTargetIndicatorViewModel, (ViewModel), (IsVisible), (), ())
};

} // namespace KV
