#pragma once

#include "engine/core/Math.h"

#include <vector>

namespace Engine
{

struct ColorKey
{
    float Time = 0;
    Engine::Color Color; // its opacity doesn't count: that has keys of its own

    bool operator==(const ColorKey&) const = default;
};

struct AlphaKey
{
    float Time = 0, Alpha = 1;

    bool operator==(const AlphaKey&) const = default;
};

/// Colour and opacity along a line or a life, from 0 to 1, each with keys of its own in the order of time. Between them
/// it blends evenly; without keys it is white and opaque.
struct Gradient
{
    std::vector<ColorKey> ColorKeys;
    std::vector<AlphaKey> AlphaKeys;

    static Gradient Between(Color from, Color to);

    Color Evaluate(float time) const;

    bool operator==(const Gradient&) const = default;
};

} // namespace Engine
