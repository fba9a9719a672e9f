#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/combat/wind/WindSnapshot.h"

namespace KV
{

/// Lets things that know no level feel its wind. Calm between levels.
class WindRuntimeChannel : public Asset
{
public:
    using Asset::Asset;

    void Publish(const WindSnapshot& snapshot) { current = snapshot; }

    void Clear() { current = {}; }

    const WindSnapshot& Current() const { return current; }

    /// The direction, as long as the wind is strong.
    Vec3 WorldStrengthDegrees() const
    {
        return current.IsBlowing() ? current.WorldDirection * current.MagnitudeDegrees : Vec3();
    }

private:
    WindSnapshot current;

    BOOST_DESCRIBE_CLASS(WindRuntimeChannel, (Asset), (), (), ())
};

} // namespace KV
