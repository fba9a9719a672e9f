#pragma once

#include "engine/core/Math.h"

namespace Engine
{

/// A corner of what controls draw. Shaders get `Shape` and `Style` as they stand, for boxes with round corners,
/// outlines of letters and the like.
struct CanvasVertex
{
    Vec3 Position;    // pixels from the bottom left of the window, or units of a canvas in the world
    Vec2 Coordinates; // in the picture
    Color32 Color{255, 255, 255, 255};
    Vec4 Shape, Style;
};

} // namespace Engine
