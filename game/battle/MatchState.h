#pragma once

#include "game/battle/GameplayRoster.h"
#include "game/core/MatchOutcome.h"

namespace KV
{

class CombatDamageBatch;

/// Judges a battle, and fixes its outcome once. While damage is being done there is none.
class MatchState : public Living
{
public:
    MatchState(GameplayRoster& roster, CombatDamageBatch& damageBatch);

    /// The fixed one.
    MatchOutcome Outcome() const { return outcome; }

    MatchEndReason EndReason() const { return endReason; }

    /// What it is or would be now. Fixes nothing.
    MatchOutcome Evaluate() const;

    /// Fixes the outcome when there is one. At the round limit there always is: the healthier side wins, and the player
    /// loses a tie.
    MatchOutcome Complete(bool isRoundLimitReached);

    /// The player has left, and loses unless the outcome was fixed before.
    MatchOutcome Abandon();

private:
    MatchOutcome Calculate() const;
    MatchOutcome CompareRemainingHealth() const;
    MatchOutcome Fix(MatchOutcome value, MatchEndReason reason);

    GameplayRoster& roster;
    CombatDamageBatch& damageBatch;
    MatchOutcome outcome = MatchOutcome::InProgress;
    MatchEndReason endReason = MatchEndReason::None;
};

} // namespace KV
