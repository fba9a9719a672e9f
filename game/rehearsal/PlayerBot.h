#pragma once

#include "engine/async/FrameLoop.h"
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

/// What a player does with his drive buttons, for as long as the battle lets him.
enum class DriveHabit : std::uint8_t
{
    Sensible, // as an opponent would
    Forward,  // holds that button
    Back,
    Chance, // presses any of them, for any time
    Curious // goes forward for five seconds, to see what is there, and is sensible from then on
};
BOOST_DESCRIBE_ENUM(DriveHabit, Sensible, Forward, Back, Chance, Curious)

/// Sits in the player's vehicle and plays his turns as an opponent would, with his controls: whenever the battle opens
/// them, it looks, drives, aims and fires, and taps for what flies. It dodges, too.
class PlayerBot : public Living
{
public:
    PlayerBot(const GameplayRoster& roster, std::shared_ptr<BotDifficultyConfig> difficulty, DriveHabit habit);
    ~PlayerBot() override;

private:
    Token BeginAction();
    Task<> TakeTurnAsync(Token token);
    Task<> UseControlsAsync(Token token);
    float ChooseThrottle();
    void Press(float throttle);

    const GameplayRoster& roster;
    PlayerVehicleInputController& controls;
    PlayerProjectileInputController& flightControls;
    const VehicleFireSystem& trigger;
    const DriveHabit habit;
    Ref<Scope> brain;
    BotVehicleInputController* hand = nullptr;
    BotProjectileInputController* flightHand = nullptr;
    std::uint64_t taps = 0; // that the player's controls have got
    float pressed = 0;
    std::optional<Moment> outing;              // the end of what a curious one begins with
    std::unique_ptr<CancellationScope> action; // a turn, or a dodge
    Subscription activity, mobility, flight;
    CancellationScope lifetime;
};

} // namespace KV
