#pragma once

#include "voxels/damage/VoxelDamageRequest.h"

#include <optional>

/// What a hit in the yard does, wherever it lands.
struct Shot
{
    float Radius = 0.8f;
    std::optional<float> Depth; // only a skin of this depth
    Cindrel::DamageColorFill Paint;

    Cindrel::DamageShape ShapeAt(Engine::Vec3 place) const
    {
        using Cindrel::DamageShape;
        return Depth ? DamageShape::Sphere(place, Radius, *Depth) : DamageShape::Sphere(place, Radius);
    }
};
