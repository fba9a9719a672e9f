/*
 * Ties a grid to the shared pointer of the model it belongs to, in a holder that can be moved but
 * not copied.
 */
#pragma once

#include "voxels/grid/NativeArray3d.h"

#include <memory>
#include <utility>

namespace Cindrel
{

class VoxModelAsset;

/// One use of a model's shared grid, given back when this goes.
class SharedVoxelData
{
public:
    SharedVoxelData() = default;
    explicit SharedVoxelData(std::shared_ptr<VoxModelAsset> model);

    SharedVoxelData(SharedVoxelData&& other) noexcept
        : model(std::move(other.model)), grid(std::exchange(other.grid, {}))
    {}

    // The argument comes by value, so the swap leaves the former model and grid in `other`, whose
    // destructor then deals with them.
    SharedVoxelData& operator=(SharedVoxelData other) noexcept
    {
        std::swap(model, other.model);
        std::swap(grid, other.grid);
        return *this;
    }

    ~SharedVoxelData();

    explicit operator bool() const { return model != nullptr; }

    const VoxelGrid& Grid() const { return grid; }

private:
    std::shared_ptr<VoxModelAsset> model;
    VoxelGrid grid;
};

} // namespace Cindrel
