#pragma once

#include "engine/core/Math.h"

namespace Engine
{

/// Thin lines in the world, for developers. Free while drawing is off.
class DebugDraw
{
public:
    /// Without `seconds` it shows in one frame.
    static void Line(Vec3 from, Vec3 to, Color color = {1, 1, 1, 1}, float seconds = 0);
};

} // namespace Engine
