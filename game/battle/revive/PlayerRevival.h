#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/inject/Scope.h"
#include "game/battle/GameplayRoster.h"
#include "game/combat/entities/DeathContext.h"

namespace KV
{

class PersistenceManager;
class ReviveConfig;
class ReviveDataManager;

/// Gives a destroyed player a second chance.
class PlayerRevival : public Living
{
public:
    PlayerRevival(Scope& scope, GameplayRoster& roster, const ReviveConfig& config, ReviveDataManager& data,
                  PersistenceManager& persistence);

    /// Whether the player has paid for it.
    Task<bool> OfferAsync(DeathContext deathContext, Token token);

    /// Puts the vehicle together again.
    Task<> RebuildAsync(Token token);

    /// Gives it health, and saves that the revive was used.
    bool Restore();

private:
    float GetOpponentsHealthPercent() const;

    Scope& scope;
    GameplayRoster& roster;
    const ReviveConfig& config;
    ReviveDataManager& data;
    PersistenceManager& persistence;
};

} // namespace KV
