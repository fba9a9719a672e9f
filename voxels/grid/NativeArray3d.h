#pragma once

#include "engine/core/Math.h"
#include "engine/jobs/NativeArray.h"

#include <cstdint>
#include <vector>

namespace Cindrel
{

/// A dense box of cells, x fastest, then y, then z. Copies share the cells; the empty grid means "no data".
template <class T>
class NativeArray3d
{
public:
    int SizeX = 0, SizeY = 0, SizeZ = 0;
    Engine::NativeArray<T> NativeArray;

    NativeArray3d() = default;

    /// All cells zero.
    NativeArray3d(int sizeX, int sizeY, int sizeZ)
        : SizeX(sizeX), SizeY(sizeY), SizeZ(sizeZ), NativeArray(sizeX * sizeY * sizeZ, Engine::Fill::Zero)
    {}

    /// Refers to the given cells as they are.
    NativeArray3d(int sizeX, int sizeY, int sizeZ, Engine::NativeArray<T> cells)
        : SizeX(sizeX), SizeY(sizeY), SizeZ(sizeZ), NativeArray(std::move(cells))
    {}

    Engine::IVec3 Size() const { return {SizeX, SizeY, SizeZ}; }

    bool IsCreated() const { return static_cast<bool>(NativeArray); }

    /// Unchecked: iterate within the sizes, or ask IsCoordsValid first.
    T& operator()(int x, int y, int z) const { return NativeArray.Data()[CoordToIndex(x, y, z)]; }

    int CoordToIndex(int x, int y, int z) const { return x + SizeX * (y + SizeY * z); }

    bool IsCoordsValid(int x, int y, int z) const
    {
        return x >= 0 && x < SizeX && y >= 0 && y < SizeY && z >= 0 && z < SizeZ;
    }

    std::vector<T> ToArray() const { return {NativeArray.begin(), NativeArray.end()}; }

    /// The same cells in memory of their own.
    NativeArray3d Copy() const
    {
        return {SizeX, SizeY, SizeZ, Engine::NativeArray<T>(std::span<const T>(NativeArray))};
    }

    /// Both refer to the same cells in memory. Addresses come back, so never compare those.
    bool SameBuffer(const NativeArray3d& other) const { return NativeArray.SameBuffer(other.NativeArray); }
};

/// Cells are voxel values, see Voxel.h.
using VoxelGrid = NativeArray3d<std::uint32_t>;

} // namespace Cindrel
