/*
 * Works out how many particles stand for a buffer of cells, and computes each one from its index
 * when asked, storing none. The constructor fixes count, size, rotation and the lattice of slots;
 * the index operator then finds cell and slot. The buffer is only referred to, so it must outlive
 * this object.
 */
#include "voxels/effects/VoxelParticleCells.h"

#include "engine/core/Errors.h"

#include <cmath>

namespace Cindrel
{

using namespace Engine;

namespace
{

/// Two and a rounding error are two.
float Snap(float value)
{
    const auto whole = static_cast<float>(RoundHalfEven(value));
    // The tolerance grows with the value: 2.000001 becomes 2, and the ceil that follows doesn't
    // make 3 of it.
    return std::abs(whole - value) < 1e-6f * std::max(std::abs(value), std::abs(whole)) ? whole : value;
}

int SlotsFor(float particles)
{
    constexpr float most = 1024; // all three together still fit an int
    return static_cast<int>(std::clamp(std::ceil(particles), 1.f, most));
}

} // namespace

VoxelParticleCells::VoxelParticleCells(RemovedVoxelBuffer cells, const Matrix4& localToWorld, int stride,
                                       std::optional<float> particleSize)
    : cells(cells), matrix(localToWorld), stride(std::max(stride, 1)),
      rotation(ToEuler(LookRotation(localToWorld[2].XYZ(), localToWorld[1].XYZ())))
{
    const Vec3 x = localToWorld[0].XYZ(), y = localToWorld[1].XYZ(), z = localToWorld[2].XYZ();
    size = {Length(x), Length(y), Length(z)};
    if (!IsFinite(size))
        throw InvalidOperationError("Fixed-size particle emission requires finite transformed voxel axes.");
    const auto cellCount = static_cast<int>(cells.size());
    int all = cellCount;
    if (particleSize)
    {
        const Vec3 worth(Snap(size.x / *particleSize), Snap(size.y / *particleSize), Snap(size.z / *particleSize));
        const float wanted = Snap(static_cast<float>(cellCount) * (worth.x * worth.y * worth.z));
        // Rounded up, so a few small cells still show something: 10 cells worth 0.125 each want
        // 1.25 and get 2.
        all = wanted > 0 ? std::max(ToInt32(std::ceil(wanted)), 1) : 0;
        slotsX = SlotsFor(worth.x);
        slotsY = SlotsFor(worth.y);
        slotsZ = SlotsFor(worth.z);
        size = Vec3(*particleSize);
        stepX = NormalizeOrZero(x) * *particleSize;
        stepY = NormalizeOrZero(y) * *particleSize;
        stepZ = NormalizeOrZero(z) * *particleSize;
        // Centres the lattice on the cell: two slots lie half a step either side of the middle,
        // three at 1, 0 and -1 steps.
        const auto half = [](int slots) { return static_cast<float>(slots - 1) / 2; };
        firstOffset = stepX * half(slotsX) + stepY * half(slotsY) + stepZ * half(slotsZ);
    }
    if (all == 0) return;
    // Rounds up as well: 10 particles with a stride of 4 leave 3, those numbered 0, 4 and 8.
    count = (all - 1) / this->stride + 1;
    cellsPerParticle = static_cast<double>(cellCount) / all;
}

VoxelParticleCells::Particle VoxelParticleCells::operator[](int index) const
{
    // The whole part names the cell, the fraction the slot. With 8 particles to a cell, index 9 at
    // stride 1 gives 0.125 * 9.5 = 1.1875: cell 1, and slot 1 of 8.
    const double place = cellsPerParticle * (static_cast<double>(index) * stride + 0.5);
    const std::size_t cell = std::min(static_cast<std::size_t>(place), cells.size() - 1);
    const int slots = slotsX * slotsY * slotsZ;
    const int slot = std::clamp(static_cast<int>((place - static_cast<double>(cell)) * slots), 0, slots - 1);
    const Vec3 steps = stepX * static_cast<float>(slot % slotsX) + stepY * static_cast<float>(slot / slotsX % slotsY) +
                       stepZ * static_cast<float>(slot / slotsX / slotsY);
    const Vec3 middle = TransformPoint(matrix, Vec3(cells[cell].Position()) + Vec3(0.5f));
    return {middle + firstOffset - steps, cells[cell].Color()};
}

} // namespace Cindrel
