/*
 * Plays an object that hangs on voxels: it keeps the handles of its anchors and counts losses and
 * callbacks. A loss only offers the lamp to a queue and the callback comes separately, so several
 * losses can end in one call.
 */
#pragma once

#include "engine/core/Errors.h"
#include "voxels/grid/VoxelAnchors.h"

#include <algorithm>
#include <vector>

/// A lamp on some cells, which counts how many of them are left.
class Lamp : public Engine::Living, public Cindrel::IVoxelAnchorObserver
{
public:
    void TrackAnchor(std::shared_ptr<Cindrel::VoxelAnchorHandle> handle) override
    {
        Handles.push_back(std::move(handle));
    }

    void LoseAnchor(Cindrel::VoxelObserverCallbackQueue& callbackQueue) override
    {
        Lost++;
        callbackQueue.Enqueue(*this);
    }

    // True for the first who asks, then false until InvokeCallbacks has run.
    bool TryMarkCallbackQueued() override { return !std::exchange(IsQueued, true); }

    void InvokeCallbacks() override
    {
        // Cleared before the throw, so a lamp that fails can be queued again.
        IsQueued = false;
        Calls++;
        if (Throws) throw Engine::InvalidOperationError("The lamp is broken.");
    }

    /// Where it still hangs, as the handles say.
    std::vector<int> Places(const Cindrel::VoxelGrid& grid) const
    {
        std::vector<int> places;
        for (const auto& handle : Handles)
            if (handle->IsRegistered())
                places.push_back(
                    grid.CoordToIndex(handle->Coordinate().x, handle->Coordinate().y, handle->Coordinate().z));
        // Sorted, so that the order in which the handles came doesn't matter.
        std::ranges::sort(places);
        return places;
    }

    std::vector<std::shared_ptr<Cindrel::VoxelAnchorHandle>> Handles;
    int Lost = 0, Calls = 0;
    bool IsQueued = false, Throws = false;
};
