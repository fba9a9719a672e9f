#pragma once

#include "engine/async/Cancellation.h"
#include "game/combat/shots/ShotOperation.h"

namespace KV
{

/// Plays an opponent's turns.
class IOpponentTurnController
{
public:
    virtual ~IOpponentTurnController() = default;

    /// The shot that it has fired at the target, or none.
    virtual Task<std::optional<ShotOperation>> ExecuteTurnAsync(Ref<GameEntityScope> target, Token token) = 0;
};

/// Lets an opponent dodge while the player's shot flies.
class IOpponentEvasionController
{
public:
    virtual ~IOpponentEvasionController() = default;
    virtual Task<> ExecuteEvasionAsync(Token token) = 0;
};

} // namespace KV
