/*
 * Keeps track of which observers hang on which cells and tells them when a cell goes. The registry
 * shares ownership of the handles and groups them by cell, with a map from grid index to group. A
 * lost handle leaves all of these before its observer hears of it. Observers then enter the
 * callback queue, and Drain lets them react once the change is over. Since an observer may call
 * back into the registry when told, the loops here look up their position afresh after each loss.
 */
#include "voxels/grid/VoxelAnchors.h"

#include "engine/core/Log.h"
#include "voxels/grid/Voxel.h"

namespace Cindrel
{

using namespace Engine;

void VoxelObserverCallbackQueue::Enqueue(IVoxelAnchorObserver& observer)
{
    if (observer.TryMarkCallbackQueued()) observers.emplace_back(observer);
}

void VoxelObserverCallbackQueue::Drain()
{
    // Goes by index and moves each entry out, because a callback may enqueue more and make the
    // vector reallocate.
    while (next < observers.size())
    {
        const Ref<IVoxelAnchorObserver> observer = std::move(observers[next++]);
        if (observer) LogErrors([&] { observer->InvokeCallbacks(); });
    }
    observers.clear();
    next = 0;
}

void VoxelAnchorHandle::Unregister()
{
    if (registry) registry->Unregister(*this);
}

VoxelAnchorRegistry::~VoxelAnchorRegistry()
{
    // Observers share the handles and may keep them longer than the registry lives. With the
    // pointer cleared, Unregister on them does nothing.
    for (const Handle& handle : handles)
        handle->registry = nullptr;
}

void VoxelAnchorRegistry::Register(IVoxelAnchorObserver& observer, IVec3 coordinate,
                                   VoxelObserverCallbackQueue& callbackQueue)
{
    const auto handle = std::make_shared<VoxelAnchorHandle>(*this, observer, coordinate);
    handle->placeInRegistry = static_cast<int>(handles.size());
    handles.push_back(handle);
    observer.TrackAnchor(handle);
    // TrackAnchor may already have taken the anchor back. Without data the handle stays in the
    // list with no cell, until ValidateAgainstAssignedData places it.
    if (!grid.IsCreated() || !handle->IsRegistered()) return;
    if (IsCoordinateOccupied(coordinate))
        AttachToCell(*handle);
    else
        Lose(*handle, callbackQueue);
}

void VoxelAnchorRegistry::Unregister(VoxelAnchorHandle& handle)
{
    if (handle.registry != this) return;
    // The cell comes first: the reference returned by RemoveFromRegistry is dropped at once and
    // may be the last one to the handle.
    RemoveFromCell(handle);
    RemoveFromRegistry(handle);
}

bool VoxelAnchorRegistry::PrefersRemovedVoxelLookup(int removedVoxelCount) const
{
    return !handles.empty() && grid.IsCreated() && removedVoxelCount < static_cast<int>(cells.size());
}

void VoxelAnchorRegistry::NotifyRemoved(IVec3 coordinate, VoxelObserverCallbackQueue& callbackQueue)
{
    if (!grid.IsCreated() || !grid.IsCoordsValid(coordinate.x, coordinate.y, coordinate.z)) return;
    const auto found = placeOf.find(grid.CoordToIndex(coordinate.x, coordinate.y, coordinate.z));
    if (found != placeOf.end()) LoseCell(found->second, callbackQueue);
}

void VoxelAnchorRegistry::SweepRemoved(VoxelObserverCallbackQueue& callbackQueue)
{
    if (!grid.IsCreated()) return;
    // Backwards, as RemoveCell fills a gap with the last cell, which has been looked at by then.
    // The bound is tested again because an observer told by LoseCell may unregister further
    // anchors and shorten the list.
    for (int place = static_cast<int>(cells.size()) - 1; place >= 0; place--)
        if (place < static_cast<int>(cells.size()) && Cindrel::IsEmpty(grid.NativeArray[cells[place].Index]))
            LoseCell(place, callbackQueue);
}

void VoxelAnchorRegistry::LoseAll(VoxelObserverCallbackQueue& callbackQueue)
{
    while (!handles.empty())
        Lose(*handles.back(), callbackQueue);
}

void VoxelAnchorRegistry::ValidateAgainstAssignedData(VoxelObserverCallbackQueue& callbackQueue)
{
    if (!grid.IsCreated()) return;
    // All places are reset before the first Lose; RemoveFromCell would otherwise follow old places
    // into the emptied lists.
    cells.clear();
    placeOf.clear();
    for (const Handle& handle : handles)
        handle->cell = handle->placeInCell = VoxelAnchorHandle::None;
    for (std::size_t i = 0; i < handles.size();)
        if (IsCoordinateOccupied(handles[i]->coordinate))
            AttachToCell(*handles[i++]);
        else
            Lose(*handles[i], callbackQueue); // another one takes its place
}

bool VoxelAnchorRegistry::IsCoordinateOccupied(IVec3 at) const
{
    return grid.IsCoordsValid(at.x, at.y, at.z) && !Cindrel::IsEmpty(grid(at.x, at.y, at.z));
}

void VoxelAnchorRegistry::AttachToCell(VoxelAnchorHandle& handle)
{
    handle.cell = grid.CoordToIndex(handle.coordinate.x, handle.coordinate.y, handle.coordinate.z);
    // For a new cell the map gets the place that push_back is about to fill; for a known one
    // emplace changes nothing and returns the existing place.
    const auto [found, isNew] = placeOf.emplace(handle.cell, static_cast<int>(cells.size()));
    if (isNew) cells.push_back({handle.cell, {}});
    Cell& cell = cells[found->second];
    handle.placeInCell = static_cast<int>(cell.Handles.size());
    cell.Handles.push_back(&handle);
}

void VoxelAnchorRegistry::RemoveFromCell(VoxelAnchorHandle& handle)
{
    if (handle.cell == VoxelAnchorHandle::None) return;
    const int place = placeOf.at(std::exchange(handle.cell, VoxelAnchorHandle::None));
    std::vector<VoxelAnchorHandle*>& there = cells[place].Handles;
    // The last anchor fills the gap: of A, B, C without A, C moves to place 0. When the handle is
    // itself the last, it gets its own place again, so its place is cleared only afterwards.
    there[handle.placeInCell] = there.back();
    there[handle.placeInCell]->placeInCell = handle.placeInCell;
    there.pop_back();
    handle.placeInCell = VoxelAnchorHandle::None;
    if (there.empty()) RemoveCell(place);
}

void VoxelAnchorRegistry::RemoveCell(int place)
{
    // Erased first, as the move below overwrites this Index.
    placeOf.erase(cells[place].Index);
    if (place != static_cast<int>(cells.size()) - 1)
    {
        cells[place] = std::move(cells.back());
        placeOf[cells[place].Index] = place;
    }
    cells.pop_back();
}

VoxelAnchorRegistry::Handle VoxelAnchorRegistry::RemoveFromRegistry(VoxelAnchorHandle& handle)
{
    const int place = std::exchange(handle.placeInRegistry, VoxelAnchorHandle::None);
    handle.registry = nullptr;
    std::swap(handles[place], handles.back());
    handles[place]->placeInRegistry = place;
    Handle removed = std::move(handles.back());
    handles.pop_back();
    // Again, because a handle that was already last has just been given its place back.
    removed->placeInRegistry = VoxelAnchorHandle::None;
    return removed;
}

void VoxelAnchorRegistry::Lose(VoxelAnchorHandle& handle, VoxelObserverCallbackQueue& callbackQueue)
{
    RemoveFromCell(handle);
    // `lost` keeps the handle alive while the observer is told, by which time the lists are
    // complete again.
    const Handle lost = RemoveFromRegistry(handle);
    if (lost->observer) lost->observer->LoseAnchor(callbackQueue);
}

void VoxelAnchorRegistry::LoseCell(int place, VoxelObserverCallbackQueue& callbackQueue)
{
    const int index = cells[place].Index;
    // Places shift with each loss, but the grid index doesn't. The search ends when RemoveCell has
    // erased it along with its last anchor.
    for (auto found = placeOf.find(index); found != placeOf.end(); found = placeOf.find(index))
        Lose(*cells[found->second].Handles.back(), callbackQueue);
}

} // namespace Cindrel
