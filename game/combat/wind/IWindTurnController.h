#pragma once

namespace KV
{

/// Lets the wind turn with the player's turns.
class IWindTurnController
{
public:
    virtual ~IWindTurnController() = default;
    virtual void OnPlayerTurnStarted() = 0;
};

} // namespace KV
