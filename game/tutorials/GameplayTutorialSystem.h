#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/IGameplaySubSystem.h"
#include "game/common/CancellationScope.h"
#include "game/tutorials/TutorialController.h"

namespace KV
{

/// Teaches in a campaign battle, from its preparation on. Once the battle is decided no lesson begins, and one that
/// still asks the player for something gives up.
class GameplayTutorialSystem : public Living, public IGameplaySubSystem, public IDisposable
{
public:
    GameplayTutorialSystem(TutorialController& tutorials, Scope& battle) : tutorials(tutorials), battle(battle) {}

    bool IsBattleDecided() const { return isDecided; }

    void OnGameplayPreparing() override;

    void OnGameplayPreparationCanceled() override { Stop(); }

    void OnGameplayOutcomeLatched(MatchOutcome) override { isDecided = true; }

    void Dispose() override { Stop(); }

private:
    void Stop() { std::exchange(lessons, nullptr).reset(); }

    TutorialController& tutorials;
    Scope& battle;
    std::unique_ptr<CancellationScope> lessons;
    bool isDecided = false;
};

} // namespace KV
