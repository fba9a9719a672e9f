#pragma once

#include "engine/scene/Transform.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Where a vehicle begins, and where it aims from there.
class SpawnPoint : public Component
{
public:
    Vec3 Position() const { return GetTransform().Position(); }

    Quaternion Rotation() const { return GetTransform().Rotation(); }

    /// The middle of all aiming: ahead, unless a child says otherwise.
    Vec3 AimForward() const { return aimZero ? aimZero->Forward() : GetTransform().Forward(); }

    const Ref<Transform>& AimZero() const { return aimZero; }

private:
    Ref<Transform> aimZero;

    BOOST_DESCRIBE_CLASS(SpawnPoint, (Component), (), (), (aimZero))
};

} // namespace KV
