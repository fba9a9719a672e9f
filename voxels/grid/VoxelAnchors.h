#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "voxels/grid/NativeArray3d.h"

#include <memory>
#include <unordered_map>
#include <vector>

namespace Cindrel
{

class VoxelAnchorHandle;
class VoxelAnchorRegistry;
class VoxelObserverCallbackQueue;

/// Something that hangs on single cells of a voxel object, such as a lamp on a wall, and wants to know when they go. It
/// is a Living object.
class IVoxelAnchorObserver
{
public:
    virtual ~IVoxelAnchorObserver() = default;

    /// One of its anchors was registered. Whoever keeps the handle can take the anchor back.
    virtual void TrackAnchor(std::shared_ptr<VoxelAnchorHandle> handle) = 0;

    /// One of its anchors was lost. This comes in the middle of a change, so the answer is to enter the queue.
    virtual void LoseAnchor(VoxelObserverCallbackQueue& callbackQueue) = 0;

    /// Whether it wants to be queued, and isn't yet.
    virtual bool TryMarkCallbackQueued() = 0;

    /// The change is complete: now it can react.
    virtual void InvokeCallbacks() = 0;
};

/// Observers that wait for the end of a change, each asked first.
class VoxelObserverCallbackQueue
{
public:
    void Enqueue(IVoxelAnchorObserver& observer);

    /// Lets all of them react, in order, also those that come meanwhile. Their errors are logged.
    void Drain();

private:
    std::vector<Engine::Ref<IVoxelAnchorObserver>> observers;
    std::size_t next = 0; // to react, while the queue is drained
};

/// One observer on one cell, until the cell goes or the observer takes it back.
class VoxelAnchorHandle
{
public:
    VoxelAnchorHandle(VoxelAnchorRegistry& registry, IVoxelAnchorObserver& observer, Engine::IVec3 coordinate)
        : registry(&registry), observer(observer), coordinate(coordinate)
    {}

    Engine::IVec3 Coordinate() const { return coordinate; }

    bool IsRegistered() const { return registry != nullptr; }

    /// The observer isn't told.
    void Unregister();

private:
    friend class VoxelAnchorRegistry;

    static constexpr int None = -1;

    VoxelAnchorRegistry* registry;
    Engine::Ref<IVoxelAnchorObserver> observer;
    Engine::IVec3 coordinate;
    int cell = None;        // in the grid; none while the object has no data
    int placeInCell = None; // among the anchors there
    int placeInRegistry = None;
};

/// The anchors on one voxel object. They are found by cell, and every list stays without gaps: the last one takes the
/// place of what goes.
class VoxelAnchorRegistry
{
public:
    explicit VoxelAnchorRegistry(const VoxelGrid& grid) : grid(grid) {}

    ~VoxelAnchorRegistry();
    VoxelAnchorRegistry(const VoxelAnchorRegistry&) = delete;
    VoxelAnchorRegistry& operator=(const VoxelAnchorRegistry&) = delete;

    /// On an empty cell the anchor is lost inside the call. Without data it waits for some.
    void Register(IVoxelAnchorObserver& observer, Engine::IVec3 coordinate, VoxelObserverCallbackQueue& callbackQueue);

    void Unregister(VoxelAnchorHandle& handle);

    /// After a removal of so many cells: report each of them with NotifyRemoved, or else let SweepRemoved look at all
    /// cells with anchors, whichever is less work.
    bool PrefersRemovedVoxelLookup(int removedVoxelCount) const;
    void NotifyRemoved(Engine::IVec3 coordinate, VoxelObserverCallbackQueue& callbackQueue);
    void SweepRemoved(VoxelObserverCallbackQueue& callbackQueue);

    void LoseAll(VoxelObserverCallbackQueue& callbackQueue);

    /// The object has got another grid.
    void ValidateAgainstAssignedData(VoxelObserverCallbackQueue& callbackQueue);

    bool IsEmpty() const { return handles.empty(); }

private:
    using Handle = std::shared_ptr<VoxelAnchorHandle>;

    struct Cell
    {
        int Index; // in the grid
        std::vector<VoxelAnchorHandle*> Handles;
    };

    bool IsCoordinateOccupied(Engine::IVec3 coordinate) const;
    void AttachToCell(VoxelAnchorHandle& handle);
    void RemoveFromCell(VoxelAnchorHandle& handle);
    void RemoveCell(int place);
    Handle RemoveFromRegistry(VoxelAnchorHandle& handle);
    void Lose(VoxelAnchorHandle& handle, VoxelObserverCallbackQueue& callbackQueue);
    void LoseCell(int place, VoxelObserverCallbackQueue& callbackQueue);

    const VoxelGrid& grid;
    std::vector<Handle> handles;
    std::vector<Cell> cells;              // those with anchors
    std::unordered_map<int, int> placeOf; // in `cells`, by index in the grid
};

} // namespace Cindrel
