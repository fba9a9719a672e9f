#pragma once

#include "engine/inject/All.h"
#include "engine/inject/Roles.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/combat/hazards/ILastingEffects.h"

namespace KV
{

class CombatDamageBatch;

/// What shots leave behind in a level: the battle tells it who takes part, whose turn it is, and when all of it must
/// not harm anybody.
class BattleEffectsSystem : public Living, public IFixedTickable, public IDisposable
{
public:
    BattleEffectsSystem(All<ILastingEffects> effects, CombatDamageBatch& damageBatch);

    void Initialize(std::vector<Ref<GameEntityScope>> entities) { participants = std::move(entities); }

    const std::vector<Ref<GameEntityScope>>& Participants() const { return participants; }

    void SetCombatActive(bool value);

    /// Before the side may act.
    void BeginTurn(const Ref<GameEntityScope>& participant, int turnId);

    void CompleteTurn(const Ref<GameEntityScope>& participant, int turnId);

    /// The turn that began last.
    int CurrentTurnId() const { return currentTurnId; }

    void FixedTick() override;

    /// Removes everything.
    void Clear();

    void Dispose() override;

private:
    const All<ILastingEffects> effects;
    CombatDamageBatch& damageBatch;
    std::vector<Ref<GameEntityScope>> participants;
    int currentTurnId = 0;
    bool isCombatActive = false;
};

} // namespace KV
