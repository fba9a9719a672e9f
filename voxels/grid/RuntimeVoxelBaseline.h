#pragma once

#include "voxels/grid/NativeArray3d.h"

#include <cstdint>
#include <vector>

namespace Cindrel
{

/// A small copy of a grid, for going back to it later. Equal cells that follow each other make one number, or two when
/// they are many: the colour with the length less 1 in its low 6 bits, up to 63 cells; beyond that the colour with 63
/// there, and then the length. Transient flags are lost.
class RuntimeVoxelBaseline
{
public:
    RuntimeVoxelBaseline(int sizeX, int sizeY, int sizeZ, std::vector<std::uint32_t> runs)
        : SizeX(sizeX), SizeY(sizeY), SizeZ(sizeZ), runs(std::move(runs))
    {}

    static RuntimeVoxelBaseline Capture(const VoxelGrid& grid);

    /// A new grid. Throws InvalidOperationError when the runs don't fill it exactly.
    VoxelGrid Restore() const;

    int ByteLength() const { return static_cast<int>(runs.size() * sizeof(std::uint32_t)); }

    const int SizeX, SizeY, SizeZ;

private:
    std::vector<std::uint32_t> runs;
};

} // namespace Cindrel
