#pragma once

#include "engine/core/Observable.h"
#include "game/combat/wind/WindShotSnapshot.h"
#include "game/combat/wind/WindSnapshot.h"

namespace KV
{

/// The wind of the present level.
class IWindState
{
public:
    virtual ~IWindState() = default;

    virtual const ReadOnly<WindSnapshot>& Current() const = 0;

    /// The same for somebody who looks along `aimForward`.
    virtual WindShotSnapshot CreateShotSnapshot(Vec3 aimForward, Vec3 gravity) const = 0;
};

} // namespace KV
