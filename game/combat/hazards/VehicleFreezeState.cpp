/*
 * Keeps the ice on a vehicle as one number, frozen as long as it is above zero. Turns and burnt
 * fuel take from it through the same reduction, which removes the model too when nothing is left;
 * death clears both at once.
 */
#include "game/combat/hazards/VehicleFreezeState.h"

#include "game/combat/hazards/FreezeTerminalEffect.h"

namespace KV
{

VehicleFreezeState::VehicleFreezeState(const EntityHealth& health)
    : death(health.IsAlive().Subscribe([this](bool isAlive) {
          if (!isAlive) Clear();
      }))
{}

VehicleFreezeState::~VehicleFreezeState() = default;

void VehicleFreezeState::Apply(const FreezeTerminalEffectConfig& config, int turnId, SceneObject& vehicle)
{
    appliedTurn = turnId;
    meltsByTurn = config.InitialStrength / static_cast<float>(config.DurationTurns);
    breaksByFuelSecond = config.BreakPerFuelSecond;
    Destroy(std::exchange(look, {}));
    if (const auto model = config.VisualResource.Load()) look = Instantiate(model, {.Parent = &vehicle});
    // With 80 left, new ice of 50 over 2 turns keeps the 80 but melts 25 a turn, so it takes 4
    // turns to go.
    durability.Set(std::max(durability.Value(), config.InitialStrength));
}

void VehicleFreezeState::ConsumeMovementAttempt(float seconds)
{
    if (seconds > 0 && IsFrozen()) Reduce(breaksByFuelSecond * seconds);
}

void VehicleFreezeState::CompleteTurn(int turnId)
{
    if (IsFrozen() && appliedTurn < turnId) Reduce(meltsByTurn);
}

void VehicleFreezeState::Reduce(float strength)
{
    const float rest = durability.Value() - strength;
    // A tiny remainder from float rounding counts as none, otherwise the vehicle would stay frozen
    // for one more turn.
    if (rest > 1e-4f)
        durability.Set(rest);
    else
        Clear();
}

void VehicleFreezeState::Clear()
{
    Destroy(std::exchange(look, {}));
    durability.Set(0);
}

} // namespace KV
