#pragma once

#include "engine/data/Asset.h"
#include "engine/data/Marks.h"

namespace Engine
{

/// How a surface rubs and bounces. Of two that meet the mean counts.
class PhysicsMaterial : public Asset
{
public:
    float Friction = 0.6f;
    float Bounce = 0;

    static void Mark(Marks<PhysicsMaterial>& marks);
    BOOST_DESCRIBE_CLASS(PhysicsMaterial, (Asset), (Friction, Bounce), (), ())
};

} // namespace Engine
