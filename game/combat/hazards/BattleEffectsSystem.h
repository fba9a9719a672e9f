#pragma once

#include "engine/inject/Roles.h"
#include "game/combat/entities/GameEntityScope.h"

namespace KV
{

/// What shots leave behind in a level: the battle tells it who takes part, whose turn it is, and when all of it must
/// not harm anybody.
class BattleEffectsSystem : public Living, public IDisposable
{
public:
    void Initialize(std::vector<Ref<GameEntityScope>> entities) { participants = std::move(entities); }

    const std::vector<Ref<GameEntityScope>>& Participants() const { return participants; }

    void SetCombatActive(bool value) { isCombatActive = value; }

    bool IsCombatActive() const { return isCombatActive; }

    /// Before the side may act.
    void BeginTurn(const Ref<GameEntityScope>&, int turnId) { currentTurnId = turnId; }

    void CompleteTurn(const Ref<GameEntityScope>&, int) {}

    /// The turn that began last.
    int CurrentTurnId() const { return currentTurnId; }

    /// Removes everything.
    void Clear() { isCombatActive = false; }

    void Dispose() override;

private:
    std::vector<Ref<GameEntityScope>> participants;
    int currentTurnId = 0;
    bool isCombatActive = false;
};

} // namespace KV
