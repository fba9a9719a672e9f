/*
 * Tests points and straight ways against a turned box by bringing them into its own axes.
 */
#include "game/combat/level/LevelBounds.h"

#include <cmath>

namespace KV
{

Vec3 LevelBounds::GetHalfSize() const
{
    return Vec3(std::abs(size.x), std::abs(size.y), std::abs(size.z)) / 2;
}

Vec3 LevelBounds::ToBox(Vec3 point) const
{
    return GetTransform().ToLocalDirection(point - GetTransform().Position());
}

bool LevelBounds::Contains(Vec3 point) const
{
    return Box::Around({}, GetHalfSize() * 2).Contains(ToBox(point));
}

std::optional<float> LevelBounds::TryGetExitDistance(Vec3 from, Vec3 to) const
{
    if (!Contains(from)) return 0;
    if (Contains(to)) return {};
    const Vec3 half = GetHalfSize(), start = ToBox(from), way = ToBox(to) - start;
    float share = 1;
    // The nearest face ahead decides: with half 5, start 2 and way 6 on one axis, the share is (5
    // - 2) / 6 = 0.5, so half the length.
    for (const auto axis : {&Vec3::x, &Vec3::y, &Vec3::z})
        if (way.*axis != 0) share = std::min(share, (std::copysign(half.*axis, way.*axis) - start.*axis) / way.*axis);
    return Length(to - from) * Clamp01(share);
}

} // namespace KV
