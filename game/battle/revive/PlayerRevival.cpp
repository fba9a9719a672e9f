/*
 * Carries out a revive in steps that the caller runs in order: the offer, the rebuilding, then the
 * health. Only a successful Restore marks the revive as used and saves, so a declined offer
 * doesn't start the cooldown.
 */
#include "game/battle/revive/PlayerRevival.h"

#include "engine/core/Log.h"
#include "game/battle/revive/IReviveOffer.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/combat/entities/IEntityDestruction.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

PlayerRevival::PlayerRevival(Scope& scope, GameplayRoster& roster, const ReviveConfig& config, ReviveDataManager& data,
                             PersistenceManager& persistence)
    : scope(scope), roster(roster), config(config), data(data), persistence(persistence)
{}

Task<bool> PlayerRevival::OfferAsync(DeathContext deathContext, Token token)
{
    auto* offer = scope.Find<IReviveOffer>();
    // No offer in the scope counts as a refusal.
    if (!offer) co_return false;
    co_return co_await offer->ExecuteAsync(deathContext, GetOpponentsHealthPercent(), token);
}

Task<> PlayerRevival::RebuildAsync(Token token)
{
    auto* recovery = roster.Player()->TryResolve<IEntityDestructionRecovery>();
    // A player without a recovery finishes here at once, with nothing rebuilt.
    if (recovery) co_await recovery->RecoverAsync(token);
}

bool PlayerRevival::Restore()
{
    if (!roster.Player()->Resolve<EntityHealth>().TryRestore(config.RestoredHealthPercent))
    {
        Log::Error("Player health could not be restored after Revive recovery.", this);
        return false;
    }
    // Must come before the save, which would otherwise write the old count.
    data.MarkUsed();
    persistence.Save();
    return true;
}

float PlayerRevival::GetOpponentsHealthPercent() const
{
    // Sums first and divides once, so big opponents weigh more: 50 of 100 and 300 of 300 give
    // 87.5, not the average of 75.
    std::int64_t current = 0, most = 0;
    for (const Ref<GameEntityScope>& opponent : roster.Opponents())
    {
        const auto& health = opponent->Resolve<EntityHealth>();
        current += health.CurrentHealth().Value();
        most += health.MaxHealth().Value();
    }
    // Without opponents the sum is zero, and the test avoids dividing by it.
    return most > 0 ? static_cast<float>(current) * 100 / static_cast<float>(most) : 0;
}

} // namespace KV
