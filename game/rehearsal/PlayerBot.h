#pragma once

#include "engine/async/Task.h"
#include "game/battle/GameplayRoster.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class BotDifficultyConfig;
class BotProjectileInputController;
class BotVehicleInputController;
class PlayerProjectileInputController;
class PlayerVehicleInputController;
class VehicleFireSystem;

/// Sits in the player's vehicle and plays his turns as an opponent would, with his controls: whenever the battle opens
/// them, it looks, drives, aims and fires, and taps for what flies. It dodges, too.
class PlayerBot : public Living
{
public:
    PlayerBot(const GameplayRoster& roster, std::shared_ptr<BotDifficultyConfig> difficulty);
    ~PlayerBot() override;

private:
    Token BeginAction();
    Task<> TakeTurnAsync(Token token);
    Task<> UseControlsAsync(Token token);
    void Press(float throttle);

    const GameplayRoster& roster;
    PlayerVehicleInputController& controls;
    PlayerProjectileInputController& flightControls;
    const VehicleFireSystem& trigger;
    Ref<Scope> brain;
    BotVehicleInputController* hand = nullptr;
    BotProjectileInputController* flightHand = nullptr;
    std::uint64_t taps = 0; // that the player's controls have got
    float pressed = 0;
    std::unique_ptr<CancellationScope> action; // a turn, or a dodge
    Subscription activity, mobility, flight;
    CancellationScope lifetime;
};

} // namespace KV
