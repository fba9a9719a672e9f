#pragma once

#include "voxels/grid/NativeArray3d.h"
#include "voxels/recipes/ModelRecipe.h"

namespace Cindrel
{

/// Puts the shape of one step into the grid, or cuts it out. `part` is the finished model that the step may name.
void DrawStep(const VoxelGrid& grid, const ModelRecipe& recipe, const ModelStep& step, const VoxelGrid& part);

} // namespace Cindrel
