#pragma once

#include "game/battle/input/BaseInputController.h"
#include "game/combat/projectiles/IProjectileInputController.h"

namespace KV
{

/// What player and bots have in common when they steer what flies.
class BaseProjectileInputController : public BaseInputController<IProjectileInputController>
{
public:
    ProjectileInputState State() const override { return state; }

    void RequestPrimaryAction() { state.PrimaryActionSequence += CanAcceptInput(); }

protected:
    void AddAimDelta(Vec2 delta)
    {
        if (CanAcceptInput() && SquaredLength(delta) >= 1e-10f) state.AccumulatedAimDelta += delta;
    }

private:
    ProjectileInputState state;
};

/// Code steers.
class BotProjectileInputController : public BaseProjectileInputController
{
public:
    void ApplyAimDelta(Vec2 delta) { AddAimDelta(delta); }
};

} // namespace KV
