/*
 * Passes the battle's turns, ticks and on-off switch to every lasting effect of the level. Harm
 * done in one round of effects falls into one damage batch, held open by a lease until the method
 * returns. Ice is kept on the participants themselves, so it is reached through their containers
 * instead of the effects list.
 */
#include "game/combat/hazards/BattleEffectsSystem.h"

#include "engine/core/Clock.h"
#include "game/combat/hazards/VehicleFreezeState.h"
#include "game/combat/ledger/CombatDamageBatch.h"

#include <algorithm>

namespace KV
{

BattleEffectsSystem::BattleEffectsSystem(All<ILastingEffects> effects, CombatDamageBatch& damageBatch)
    : effects(std::move(effects)), damageBatch(damageBatch)
{}

void BattleEffectsSystem::SetCombatActive(bool value)
{
    isCombatActive = value;
    for (ILastingEffects& effect : effects)
        effect.SetCombatActive(value);
}

void BattleEffectsSystem::BeginTurn(const Ref<GameEntityScope>&, int turnId)
{
    // Kept even while combat is off, because FixedTick hands it to the effects.
    currentTurnId = turnId;
    if (!isCombatActive) return;
    const CombatDamageBatch::Lease open = damageBatch.Begin();
    for (ILastingEffects& effect : effects)
        effect.BeginTurn(turnId);
}

void BattleEffectsSystem::CompleteTurn(const Ref<GameEntityScope>& participant, int turnId)
{
    if (!isCombatActive) return;
    // Participants that are gone or have no freeze state are passed over.
    if (auto* ice = TryResolve<VehicleFreezeState>(participant)) ice->CompleteTurn(turnId);
}

void BattleEffectsSystem::FixedTick()
{
    const auto isEmpty = [](const ILastingEffects& effect) { return effect.IsEmpty(); };
    if (std::ranges::all_of(effects, isEmpty)) return; // a batch that closes makes the battle look around
    const CombatDamageBatch::Lease open = damageBatch.Begin();
    for (ILastingEffects& effect : effects)
        effect.FixedTick(static_cast<float>(Clock::Current().FixedDelta()), currentTurnId);
}

void BattleEffectsSystem::Clear()
{
    // Switched off first, so the effects are told to be inactive before they are emptied.
    SetCombatActive(false);
    for (ILastingEffects& effect : effects)
        effect.Clear();
    for (const Ref<GameEntityScope>& participant : participants)
        if (auto* ice = TryResolve<VehicleFreezeState>(participant)) ice->Clear();
}

void BattleEffectsSystem::Dispose()
{
    // Must come before the list is emptied, since it clears the ice of the participants in it.
    Clear();
    participants.clear();
}

} // namespace KV
