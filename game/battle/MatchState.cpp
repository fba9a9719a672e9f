/*
 * Works out who has won from who is still alive, or at the round limit from the health left.
 * Complete and Abandon store a verdict through Fix only while none is stored, so the first one
 * stands, together with its reason.
 */
#include "game/battle/MatchState.h"

#include "game/combat/ledger/CombatDamageBatch.h"

#include <algorithm>

namespace KV
{

namespace
{

double HealthShare(const Ref<GameEntityScope>& entity)
{
    const auto& health = entity->Resolve<EntityHealth>();
    // The cast avoids whole-number division: 30 of 40 gives 0.75, not 0.
    return static_cast<double>(health.CurrentHealth().Value()) / health.MaxHealth().Value();
}

} // namespace

MatchState::MatchState(GameplayRoster& roster, CombatDamageBatch& damageBatch)
    : roster(roster), damageBatch(damageBatch)
{}

MatchOutcome MatchState::Evaluate() const
{
    return outcome == MatchOutcome::InProgress ? Calculate() : outcome;
}

MatchOutcome MatchState::Calculate() const
{
    if (damageBatch.IsActive()) return MatchOutcome::InProgress;
    // The player is checked first, so when both sides fall in the same batch, the player loses.
    if (!IsAlive(roster.Player())) return MatchOutcome::PlayerLost;
    return std::ranges::none_of(roster.Opponents(), IsAlive) ? MatchOutcome::PlayerWon : MatchOutcome::InProgress;
}

MatchOutcome MatchState::Complete(bool isRoundLimitReached)
{
    if (outcome != MatchOutcome::InProgress) return outcome;
    if (const MatchOutcome decided = Calculate(); decided != MatchOutcome::InProgress)
        return Fix(decided, MatchEndReason::Elimination);
    return isRoundLimitReached ? Fix(CompareRemainingHealth(), MatchEndReason::RoundLimit) : MatchOutcome::InProgress;
}

MatchOutcome MatchState::CompareRemainingHealth() const
{
    // Shares are added up, not averaged: opponents at 0.5 and 0.25 make 0.75, and a player at 0.7
    // loses to them.
    double opponents = 0;
    for (const Ref<GameEntityScope>& opponent : roster.Opponents())
        opponents += HealthShare(opponent);
    return HealthShare(roster.Player()) > opponents ? MatchOutcome::PlayerWon : MatchOutcome::PlayerLost;
}

MatchOutcome MatchState::Abandon()
{
    return outcome == MatchOutcome::InProgress ? Fix(MatchOutcome::PlayerLost, MatchEndReason::Absence) : outcome;
}

MatchOutcome MatchState::Fix(MatchOutcome value, MatchEndReason reason)
{
    endReason = reason;
    return outcome = value;
}

} // namespace KV
