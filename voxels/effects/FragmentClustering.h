#pragma once

#include "voxels/grid/RemovedVoxel.h"

#include <vector>

namespace Cindrel
{

/// Breaks removed cells into random lumps. A lump hangs together by the faces of its cells, and is smaller than it was
/// meant to be only where there are no more neighbours.
class FragmentClustering
{
public:
    /// One for all, so that its memory is used again.
    static FragmentClustering& Current();

    /// Gives the lumps, each with `least` to `most` cells, until the next call. The same seed, which isn't 0, gives the
    /// same lumps.
    const std::vector<RemovedVoxelBuffer>& Split(RemovedVoxelBuffer cells, int least, int most, std::uint32_t seed);

private:
    void Index(RemovedVoxelBuffer cells);
    void Grow(RemovedVoxelBuffer cells, std::size_t size);
    void Take(RemovedVoxelBuffer cells, int place);
    int PlaceOf(const RemovedVoxel& cell) const;
    unsigned Choose(unsigned count) const; // without drawing: from the present state
    void Draw();

    Engine::IVec3 origin; // of the box around the cells, which has an empty rim
    int rowLength = 0, layerLength = 0;
    std::vector<int> numbers; // for each place in the box that of its cell, from 1; 0 where none is left
    std::vector<RemovedVoxel> taken;
    std::vector<RemovedVoxelBuffer> lumps;
    std::uint32_t random = 1;
};

} // namespace Cindrel
