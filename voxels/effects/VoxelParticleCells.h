#pragma once

#include "engine/core/Math.h"
#include "voxels/grid/RemovedVoxel.h"

#include <optional>

namespace Cindrel
{

/// The particles that stand for removed cells: one in each cell and as large as it is, or as many of a fixed size as
/// the cells are worth, on a lattice in each. `stride` leaves out all but every n-th. The cells stay the caller's.
class VoxelParticleCells
{
public:
    /// Throws when cells of this place have no finite size.
    VoxelParticleCells(RemovedVoxelBuffer cells, const Engine::Matrix4& localToWorld, int stride = 1,
                       std::optional<float> particleSize = {});

    struct Particle
    {
        Engine::Vec3 Position; // in the world
        Engine::Color32 Color;
    };

    int Count() const { return count; }

    Particle operator[](int index) const;

    // Of all particles, as Engine::Particle has them:
    Engine::Vec3 Size() const { return size; }

    Engine::Vec3 Rotation() const { return rotation; }

private:
    RemovedVoxelBuffer cells;
    Engine::Matrix4 matrix;
    int stride, count = 0;
    double cellsPerParticle = 0; // before any is left out
    Engine::Vec3 size, rotation;
    int slotsX = 1, slotsY = 1, slotsZ = 1; // of the lattice in a cell
    Engine::Vec3 stepX, stepY, stepZ;       // between neighbouring slots
    Engine::Vec3 firstOffset;               // of the first slot from the cell's middle
};

} // namespace Cindrel
