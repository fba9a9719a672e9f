#pragma once

#include "engine/core/Observable.h"
#include "engine/core/Vector.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// What a shooter has told its flying projectiles so far. Both only grow: take the difference to what you saw last.
struct ProjectileInputState
{
    Vec2 AccumulatedAimDelta;
    std::uint64_t PrimaryActionSequence = 0; // one more for each request

    bool operator==(const ProjectileInputState&) const = default;
};

/// A shooter's hand on the projectiles in flight.
class IProjectileInputController
{
public:
    virtual ~IProjectileInputController() = default;

    /// The battle's switch.
    virtual Observable<bool>& IsActive() = 0;
    virtual ProjectileInputState State() const = 0;
};

} // namespace KV
