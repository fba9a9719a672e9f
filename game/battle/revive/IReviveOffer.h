#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/combat/entities/DeathContext.h"

namespace KV
{

/// Offers a destroyed player a second chance. A battle whose scope has none offers none.
class IReviveOffer
{
public:
    virtual ~IReviveOffer() = default;

    /// Whether the player has paid for it. The opponents' health is in percent of all that they can have.
    virtual Task<bool> ExecuteAsync(DeathContext deathContext, float opponentsHealthPercent, Token token) = 0;
};

} // namespace KV
