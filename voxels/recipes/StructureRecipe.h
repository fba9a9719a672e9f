#pragma once

#include "engine/core/Math.h"
#include "engine/core/OrderedMap.h"
#include "engine/data/CoreTypes.h"
#include "engine/data/Marks.h"

#include <string>
#include <vector>

namespace Cindrel
{

/// One part of a structure: a voxel object that breaks.
struct StructurePart
{
    std::string Model;              // a recipe by its path: "Models/Chair"
    Engine::Vec3 At;                // lowest corner, in cells of the structure
    float Turn = 0;                 // about its middle, in degrees clockwise from above
    float Scale = 1;                // of its cells
    bool OnGround = false;          // its lowest cells hold it; all else hangs on other parts
    std::vector<std::string> Needs; // parts without which it falls whole
    float FallsBelow = 0;           // with no more than this part of its cells, in percent, it falls whole

    static void Mark(Engine::Marks<StructurePart>& marks);
    BOOST_DESCRIBE_CLASS(StructurePart, (), (Model, At, Turn, Scale, OnGround, Needs, FallsBelow), (), ())
};

/// How to put a structure together, as authors write it:
///
///     { "Parts": {
///         "Foundation": { "Model": "Models/Farmhouse/Foundation", "At": [2, 0, 2], "OnGround": true },
///         "South wall": { "Model": "Models/Farmhouse/LongWall", "At": [3, 3, 2], "FallsBelow": 30 },
///         "South roof": { "Model": "Models/Farmhouse/RoofHalf", "At": [1, 30, 0], "Needs": ["South wall"] } },
///       "HangingPartsEffect": "Debris/Ruin" }
///
/// Parts that touch hold each other, except that a part doesn't hold what it needs. In scenes the structure is a
/// template by the recipe's path, and its parts are objects of these names.
struct StructureRecipe
{
    Engine::OrderedMap<std::string, StructurePart> Parts;
    std::string HangingPartsEffect; // shows what falls: "Debris/Ruin"

    static void Mark(Engine::Marks<StructureRecipe>& marks);
    BOOST_DESCRIBE_CLASS(StructureRecipe, (), (Parts, HangingPartsEffect), (), ())
};

} // namespace Cindrel
