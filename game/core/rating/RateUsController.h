#pragma once

#include "game/core/rating/RateUsConfig.h"

namespace KV
{

class RestrictionsProcessor;

/// Asks the player, once in the life of an installation, to rate the game.
class RateUsController
{
public:
    RateUsController(RestrictionsProcessor& restrictions, RateUsConfig& config)
        : restrictions(restrictions), config(config)
    {}

    /// Whether the publisher was told to ask. Nobody waits for the answer.
    bool TryShowRateUsPopup() const;

private:
    RestrictionsProcessor& restrictions;
    RateUsConfig& config;
};

} // namespace KV
