#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// Beside a sun's Light: the box in which it casts shadows. It begins at the object, reaches `Distance` along its
/// forward axis, and is `Size` wide and high.
class SunShadow : public Component
{
public:
    float Size = 100;
    float Distance = 200;

private:
    BOOST_DESCRIBE_CLASS(SunShadow, (Component), (Size, Distance), (), ())
};

} // namespace Engine
