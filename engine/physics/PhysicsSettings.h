#pragma once

#include "engine/core/Math.h"
#include "engine/data/Asset.h"
#include "engine/data/Marks.h"

#include <algorithm>
#include <vector>

namespace Engine
{

/// Two layers whose objects pass through each other. In files: ["Projectiles", "Debris"].
struct LayerPair
{
    int A = 0, B = 0;

    static void Mark(Marks<LayerPair>& marks);
    BOOST_DESCRIBE_CLASS(LayerPair, (), (A, B), (), ())
};

/// What holds for the whole world of bodies. The length of a step is the clock's.
class PhysicsSettings : public Asset
{
public:
    Vec3 Gravity{0, -9.81f, 0};
    std::vector<LayerPair> Apart;

    bool LayersMeet(int a, int b) const
    {
        return std::ranges::none_of(
            Apart, [&](const LayerPair& pair) { return (pair.A == a && pair.B == b) || (pair.A == b && pair.B == a); });
    }

    BOOST_DESCRIBE_CLASS(PhysicsSettings, (Asset), (Gravity, Apart), (), ())
};

} // namespace Engine
