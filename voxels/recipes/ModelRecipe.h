#pragma once

#include "engine/core/Math.h"
#include "engine/core/OrderedMap.h"
#include "engine/data/CoreTypes.h"
#include "engine/data/Marks.h"

#include <array>
#include <string>
#include <vector>

namespace Cindrel
{

/// The tones of one material: "#8c3b2e", or several in a list.
struct Tones
{
    std::vector<Engine::Color32> Colors;

    static void Mark(Engine::Marks<Tones>& marks);
    BOOST_DESCRIBE_CLASS(Tones, (), (Colors), (), ())
};

/// One shape, put into the model or cut out of it. Exactly one of the first members says which. All sizes are cells.
struct ModelStep
{
    std::optional<std::array<int, 6>> Box;        // lowest corner, then the sizes
    std::optional<std::array<float, 4>> Ball;     // middle, then the radius
    std::optional<std::array<float, 5>> Cylinder; // middle of the foot, then radius and height
    std::optional<std::array<float, 5>> Cone;     // the same
    std::optional<std::array<int, 2>> Hills;      // lowest and highest ground, over the whole model
    std::string Model;                            // another recipe by its path: "Models/Tree"

    std::string Color; // a name from Colors; "none" cuts out
    int Wall = 0;      // hollow, with walls of this thickness; 0: solid
    int Patch = 4;     // cells of one tone lie together in cubes of this size

    std::array<int, 4> Repeat = {1, 0, 0, 0}; // how often, and how far from one to the next
    std::string Mirror;                       // "x", "z" or "xz": the same on the other side of the model

    /// Hills: materials from the top down, each with its thickness; the last one fills the rest.
    Engine::OrderedMap<std::string, int> Layers;
    int Wave = 24; // hills: typical width of one

    /// Where a model's lowest corner goes. Hills: which part of the endless land this is, so that pieces fit together.
    Engine::IVec3 At;
    int Turn = 0; // a model, in degrees clockwise from above: 90, 180 or 270

    static void Mark(Engine::Marks<ModelStep>& marks);
    BOOST_DESCRIBE_CLASS(ModelStep, (),
                         (Box, Ball, Cylinder, Cone, Hills, Model, Color, Wall, Patch, Repeat, Mirror, Layers, Wave, At,
                          Turn),
                         (), ())
};

/// How to build a voxel model, as authors write it:
///
///     { "Size": [24, 60, 24], "Colors": { "stone": ["#8d8a80", "#7f7c73"], "roof": "#8c3b2e" },
///       "Steps": [
///         { "Box": [0, 0, 0, 24, 48, 24], "Wall": 2, "Color": "stone" },
///         { "Box": [4, 14, 0, 3, 5, 2], "Color": "none", "Repeat": [3, 6, 0, 0], "Mirror": "z" },   // windows
///         { "Cone": [12, 48, 12, 14, 12], "Color": "roof" } ] }
///
/// Later steps replace earlier ones, and what reaches out of the size is cut off.
struct ModelRecipe
{
    Engine::IVec3 Size;
    Engine::OrderedMap<std::string, Tones> Colors;
    std::vector<ModelStep> Steps;

    static void Mark(Engine::Marks<ModelRecipe>& marks);
    BOOST_DESCRIBE_CLASS(ModelRecipe, (), (Size, Colors, Steps), (), ())
};

} // namespace Cindrel
