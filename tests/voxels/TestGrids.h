/*
 * Builds voxel grids in memory for tests and benchmarks: hills, a hollow house and random noise,
 * coloured by Tone. The hills and the house write just their filled cells, so they need a new grid
 * to start out as zeros.
 */
#pragma once

#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/Voxel.h"

#include <algorithm>
#include <cmath>
#include <random>

/// Grids that look like what the game breaks.
namespace TestGrids
{

inline std::uint32_t Tone(int index)
{
    // Index 2 gives 170, 150 and 130. Index 4 still fits into a byte with 250, but 5 would wrap
    // 290 to 34.
    const std::uint8_t shade = static_cast<std::uint8_t>(90 + 40 * index);
    return Cindrel::MakeVoxel({shade, std::uint8_t(shade - 20), std::uint8_t(shade - 40), 255});
}

/// Hills with layers of soil.
inline Cindrel::VoxelGrid Terrain(int sizeX, int sizeY, int sizeZ)
{
    Cindrel::VoxelGrid grid(sizeX, sizeY, sizeZ);
    for (int z = 0; z < sizeZ; z++)
        for (int x = 0; x < sizeX; x++)
        {
            const double waves = std::sin(x * 0.11) + std::cos(z * 0.09) + 0.5 * std::sin((x + z) * 0.23) +
                                 0.3 * std::sin(x * 0.9) * std::cos(z * 0.8);
            // The waves stay within 2.8 either way, so the surface lies between about 11 and 79 %
            // of the height.
            const int top = std::min(sizeY - 1, static_cast<int>(sizeY * (0.45 + 0.12 * waves)));
            for (int y = 0; y <= top; y++)
                grid(x, y, z) = Tone(y == top ? 0 : y > top - 4 ? 1 : 2);
        }
    return grid;
}

/// Hollow, with floors and windows.
inline Cindrel::VoxelGrid House(int size)
{
    Cindrel::VoxelGrid grid(size, size, size);
    for (int z = 0; z < size; z++)
        for (int y = 0; y < size; y++)
            for (int x = 0; x < size; x++)
            {
                const bool wall = x < 2 || z < 2 || x >= size - 2 || z >= size - 2, floor = y % 16 < 2;
                const bool window = wall && y % 16 > 6 && y % 16 < 12 && (x + z) % 12 > 6;
                // The comparison becomes tone 0 or 1, in blocks of 4 cells.
                if ((wall || floor) && !window) grid(x, y, z) = Tone((x / 4 + y / 4 + z / 4) % 8 == 0);
            }
    return grid;
}

inline Cindrel::VoxelGrid Noise(int sizeX, int sizeY, int sizeZ, float filled, int tones, std::mt19937& random)
{
    Cindrel::VoxelGrid grid(sizeX, sizeY, sizeZ);
    // With filled at 0.25, the draws 0 to 249 of 1000 fill a cell; tones must be above 0 for the
    // modulo.
    for (std::uint32_t& cell : grid.NativeArray)
        cell = random() % 1000 < filled * 1000 ? Tone(static_cast<int>(random() % tones)) : 0;
    return grid;
}

} // namespace TestGrids
