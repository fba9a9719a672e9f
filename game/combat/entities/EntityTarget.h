#pragma once

#include "engine/data/TypeOf.h"
#include "engine/scene/Transform.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// The point of an entity that others aim at and that the camera shows.
class EntityTarget : public Component
{
public:
    const Ref<Transform>& AimPoint() const { return aimPoint; }

private:
    Ref<Transform> aimPoint;

    BOOST_DESCRIBE_CLASS(EntityTarget, (Component), (), (), (aimPoint))
};

} // namespace KV
