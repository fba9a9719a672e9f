#pragma once

#include "engine/scene/Transform.h"
#include "game/common/UsingEngine.h"

#include <optional>

namespace KV
{

/// The part of a level in which there is life: a box around the object, turned with it. Its faces belong to it.
class LevelBounds : public Component
{
public:
    bool Contains(Vec3 point) const;

    /// How far along the way it leaves the box: 0 when it begins outside, none when it ends inside.
    std::optional<float> TryGetExitDistance(Vec3 from, Vec3 to) const;

    Vec3 GetHalfSize() const;

private:
    Vec3 ToBox(Vec3 point) const;

    Vec3 size{1, 1, 1};

    BOOST_DESCRIBE_CLASS(LevelBounds, (Component), (), (), (size))
};

} // namespace KV
