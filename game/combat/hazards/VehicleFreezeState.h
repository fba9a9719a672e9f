#pragma once

#include "engine/core/Observable.h"
#include "game/combat/entities/EntityHealth.h"

namespace Engine
{
class SceneObject;
}

namespace KV
{

class FreezeTerminalEffectConfig;

/// The ice that holds a vehicle. It melts with each of the vehicle's turns, and driving against it wears it down.
class VehicleFreezeState : public Living
{
public:
    explicit VehicleFreezeState(const EntityHealth& health);
    ~VehicleFreezeState() override;

    const ReadOnly<float>& Durability() const { return durability; }

    bool IsFrozen() const { return durability.Value() > 0; }

    /// More ice never makes it weaker, but how fast it goes is always that of the last one.
    void Apply(const FreezeTerminalEffectConfig& config, int turnId, SceneObject& vehicle);

    /// The driver has tried, and burnt so many seconds of fuel.
    void ConsumeMovementAttempt(float seconds);

    /// The vehicle's turn is over. Ice that came during this turn stays whole.
    void CompleteTurn(int turnId);

    void Clear();

private:
    void Reduce(float strength);

    Observable<float> durability{0.f};
    float meltsByTurn = 0, breaksByFuelSecond = 0;
    int appliedTurn = 0;
    Ref<SceneObject> look;
    Subscription death;
};

} // namespace KV
