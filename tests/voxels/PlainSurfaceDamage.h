#pragma once

#include "voxels/damage/DamageKernels.h"
#include "voxels/grid/VoxelBitMask.h"

#include <limits>

/// Surface damage cell by cell, as its rules are told. The fast form has to find the same.
class PlainSurfaceDamage
{
public:
    explicit PlainSurfaceDamage(const Cindrel::SurfaceDepthDamageVoxelsJob& job)
        : job(job), grid(job.Voxels), radius2(static_cast<float>(job.Radius) * static_cast<float>(job.Radius)),
          steps{1, job.RoiSize.x, job.RoiSize.x * job.RoiSize.y}
    {}

    Cindrel::DamageMutationBounds Run()
    {
        const int start = job.Result.Length();
        const bool surfaceOnly = job.PenetrationDepth < 1.5f; // deeper layers begin there
        FindSurface(surfaceOnly);
        const std::size_t seeds = frontier.size();
        if (seeds > 0 && !surfaceOnly)
            Spread(
                job.DamageRoiMin, job.DamageRoiSize,
                [&](int next) { return static_cast<float>(next) + 0.5f <= job.PenetrationDepth; },
                [&](Engine::IVec3 cell) { return DistanceTo(cell) <= radius2; });
        if (seeds > 0 ? !surfaceOnly : job.PenetrationDepth > 0) Select(seeds > 0);

        const std::span<const Cindrel::RemovedVoxel> selected =
            std::span<const Cindrel::RemovedVoxel>(job.Result).subspan(static_cast<std::size_t>(start));
        if (!job.ApplyColorFill)
        {
            Clear(selected);
            return {};
        }
        if (selected.empty())
        {
            // The colour starts from the surface that was too hard.
            for (std::size_t i = seeds; i < frontier.size(); i++)
                depth[frontier[i]] = 0;
            frontier.resize(seeds);
        }
        else
        {
            for (const int cell : frontier)
                depth[cell] = 0;
            frontier.clear();
            Clear(selected);
            for (const Cindrel::RemovedVoxel& removed : selected)
                ForNeighbours(removed.Position(), job.RoiMin, job.RoiSize,
                              [&](Engine::IVec3 cell, int index) { Visit(cell, index, 0); });
        }
        Spread(
            job.RoiMin, job.RoiSize, [&](int next) { return job.FillDistance > static_cast<float>(next); },
            [](Engine::IVec3) { return true; });
        return Paint();
    }

private:
    int IndexOf(Engine::IVec3 cell) const
    {
        const Engine::IVec3 local = cell - job.RoiMin;
        return local.x + job.RoiSize.x * (local.y + job.RoiSize.y * local.z);
    }

    Engine::IVec3 CellAt(int index) const
    {
        const int row = index / job.RoiSize.x;
        return job.RoiMin + Engine::IVec3(index % job.RoiSize.x, row % job.RoiSize.y, row / job.RoiSize.y);
    }

    std::uint32_t& VoxelAt(Engine::IVec3 cell) const { return grid(cell.x, cell.y, cell.z); }

    float DistanceTo(Engine::IVec3 cell) const
    {
        const Engine::Vec3 away = Engine::Vec3(cell) + Engine::Vec3(0.5f) - job.LocalCenter;
        return away.x * away.x + away.y * away.y + away.z * away.z;
    }

    static bool IsInside(Engine::IVec3 cell, Engine::IVec3 min, Engine::IVec3 size)
    {
        const Engine::IVec3 local = cell - min;
        return local.x >= 0 && local.y >= 0 && local.z >= 0 && local.x < size.x && local.y < size.y && local.z < size.z;
    }

    /// visit(cell, scratch index) for those of the six that lie in the region.
    template <class Each>
    void ForNeighbours(Engine::IVec3 cell, Engine::IVec3 min, Engine::IVec3 size, Each visit) const
    {
        const int index = IndexOf(cell);
        for (int axis = 0; axis < 3; axis++)
            for (const int direction : {-1, 1})
            {
                Engine::IVec3 next = cell;
                next[axis] += direction;
                if (IsInside(next, min, size)) visit(next, index + direction * steps[axis]);
            }
    }

    bool IsSurface(Engine::IVec3 cell) const
    {
        const Engine::IVec3 last(grid.SizeX - 1, grid.SizeY - 1, grid.SizeZ - 1);
        if (cell.x == 0 || cell.y == 0 || cell.z == 0 || cell.x == last.x || cell.y == last.y || cell.z == last.z)
            return true;
        const std::uint32_t* voxel = &VoxelAt(cell);
        const std::ptrdiff_t row = grid.SizeX, layer = row * grid.SizeY;
        return !voxel[-1] || !voxel[1] || !voxel[-row] || !voxel[row] || !voxel[-layer] || !voxel[layer];
    }

    /// Inside the ellipsoid that the damage hollows out, at this depth below the surface.
    bool IsReached(float distance2, double materialDepth2) const
    {
        const double depth2 = static_cast<double>(job.PenetrationDepth) * job.PenetrationDepth;
        const double wide2 = static_cast<double>(job.Radius) * job.Radius;
        return depth2 * wide2 >= distance2 * depth2 + (wide2 - depth2) * materialDepth2;
    }

    void Take(Engine::IVec3 cell) const
    {
        const int index = grid.CoordToIndex(cell.x, cell.y, cell.z);
        if (job.SupportMask.empty() || !Cindrel::IsBitSet(job.SupportMask, index))
            job.Result.Add({cell.x, cell.y, cell.z, VoxelAt(cell)});
    }

    void Clear(std::span<const Cindrel::RemovedVoxel> removed) const
    {
        for (const Cindrel::RemovedVoxel& voxel : removed)
            VoxelAt(voxel.Position()) = 0;
    }

    void Visit(Engine::IVec3 cell, int index, int layer)
    {
        if (depth[index] || !VoxelAt(cell)) return;
        depth[index] = layer + 1;
        frontier.push_back(index);
    }

    template <class Each>
    void ForRegion(Engine::IVec3 min, Engine::IVec3 size, Each visit) const
    {
        for (int z = min.z; z < min.z + size.z; z++)
            for (int y = min.y; y < min.y + size.y; y++)
            {
                int index = IndexOf({min.x, y, z});
                for (int x = min.x; x < min.x + size.x; x++, index++)
                    visit(Engine::IVec3(x, y, z), index);
            }
    }

    void FindSurface(bool surfaceOnly)
    {
        frontier.clear();
        depth.assign(static_cast<std::size_t>(job.RoiSize.x) * job.RoiSize.y * job.RoiSize.z, 0);
        ForRegion(job.DamageRoiMin, job.DamageRoiSize, [&](Engine::IVec3 cell, int index) {
            if (!VoxelAt(cell)) return;
            const float distance2 = DistanceTo(cell);
            if (!(distance2 <= radius2) || !IsSurface(cell)) return;
            Visit(cell, index, 0);
            if (surfaceOnly && job.PenetrationDepth >= 0.5f && IsReached(distance2, 0.25)) Take(cell);
        });
    }

    /// From all of the frontier at once, layer by layer, as far as both conditions allow.
    template <class GoesOn, class Holds>
    void Spread(Engine::IVec3 min, Engine::IVec3 size, GoesOn goesOn, Holds holds)
    {
        for (std::size_t i = 0; i < frontier.size(); i++)
        {
            const int next = depth[frontier[i]];
            if (!goesOn(next)) continue;
            ForNeighbours(CellAt(frontier[i]), min, size, [&](Engine::IVec3 cell, int index) {
                if (!depth[index] && holds(cell)) Visit(cell, index, next);
            });
        }
    }

    void Select(bool hasSurface) const
    {
        const float deep2 = job.PenetrationDepth * job.PenetrationDepth;
        ForRegion(job.DamageRoiMin, job.DamageRoiSize, [&](Engine::IVec3 cell, int index) {
            if (!hasSurface)
            {
                if (VoxelAt(cell) && DistanceTo(cell) <= deep2) Take(cell);
                return;
            }
            if (!depth[index]) return;
            const float materialDepth = static_cast<float>(depth[index] - 1) + 0.5f;
            if (materialDepth <= job.PenetrationDepth &&
                IsReached(DistanceTo(cell), static_cast<double>(materialDepth) * materialDepth))
                Take(cell);
        });
    }

    Cindrel::DamageMutationBounds Paint() const
    {
        constexpr int most = std::numeric_limits<int>::max(), least = std::numeric_limits<int>::min();
        Cindrel::DamageMutationBounds changed{Engine::IVec3(most), Engine::IVec3(least)};
        for (const int index : frontier)
        {
            const Engine::IVec3 cell = CellAt(index);
            std::uint32_t& voxel = VoxelAt(cell);
            if (!voxel) continue;
            const float part = static_cast<float>(depth[index] - 1) / job.FillDistance;
            float weight = 1 - part * part;
            weight = weight < 1 ? weight : 1;
            weight = weight > 0 ? weight : 0;
            const std::uint32_t tinted = Cindrel::TintVoxel(voxel, job.FillColor, weight);
            if (tinted == voxel) continue;
            voxel = tinted;
            changed.Min = Engine::Min(changed.Min, cell);
            changed.Max = Engine::Max(changed.Max, cell);
        }
        return changed;
    }

    const Cindrel::SurfaceDepthDamageVoxelsJob& job;
    const Cindrel::VoxelGrid& grid;
    std::vector<int> depth;    // of each cell of the region: 0 unvisited, else its layer + 1
    std::vector<int> frontier; // cells of the region in the order in which they were reached
    float radius2;
    int steps[3];
};
