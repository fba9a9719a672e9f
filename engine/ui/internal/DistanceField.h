#pragma once

#include "engine/ui/internal/FontFile.h"

namespace Engine
{

/// How far each pixel lies from a shape's edge, which lets one small picture show it sharp at any size, with outlines
/// and shadows. 128 is the edge, more is inside; the values reach `Spread` pixels to both sides.
struct DistanceField
{
    static constexpr int Spread = 6;

    /// How much finer than the field the shape is given: so corners stay sharp.
    static constexpr int Detail = 2;

    /// Takes time in proportion to the pixels. On any thread.
    static DistanceField Of(const FontFile::Coverage& shape);

    /// Of the field: with `Spread` more pixels at each edge than the shape.
    static IVec2 SizeFor(const FontFile::Coverage& shape);

    /// White, with the distances as its opacity.
    Picture ToPicture() const;

    IVec2 Size;
    std::vector<std::uint8_t> Values; // from the top row
};

} // namespace Engine
