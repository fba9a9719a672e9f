/*
 * Counts the cells that still hold an object, and raises OnDetach when the last is gone. Fasten
 * builds a new Fastening, passes it each distinct cell through Hold, and then calls Close. From
 * there on LoseAnchor counts down, and at zero the Fastening puts itself into the callback queue
 * it was given, whose callback reaches the owner's OnDetached. Losses before Close only count, so
 * the order Hold, Close, Drain matters.
 */
#include "voxels/attachments/VoxelsAttachment.h"

#include "engine/data/Marks.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/grid/VoxelAnchors.h"

#include <set>
#include <tuple>

namespace Cindrel
{

using namespace Engine;

/// The anchors of one time. A later one has its own, so that nothing is heard of the old.
class VoxelsAttachment::Fastening final : public Living, public IVoxelAnchorObserver
{
public:
    explicit Fastening(VoxelsAttachment& owner) : owner(owner) {}

    ~Fastening() override
    {
        // The anchors hold a reference to this object, so the registrations must end before it
        // does.
        for (const auto& handle : handles)
            handle->Unregister();
    }

    void Hold(VoxelsContainer* container, IVec3 cell, VoxelObserverCallbackQueue& callbackQueue)
    {
        // Counted before anything can be lost: without a container the count goes from 0 to 1 and
        // back to 0, not to -1.
        Remaining++;
        if (container)
            container->Anchors().Register(*this, cell, callbackQueue);
        else
            LoseAnchor(callbackQueue);
    }

    /// Not before all anchors are there.
    void Close(VoxelObserverCallbackQueue& callbackQueue)
    {
        // Until now a count of zero meant little. If the first cell is lost at once and the second
        // holds, the count runs 1, 0, 1, and nothing may be queued at that 0.
        isComplete = true;
        if (Remaining == 0) callbackQueue.Enqueue(*this);
    }

    void TrackAnchor(std::shared_ptr<VoxelAnchorHandle> handle) override { handles.push_back(std::move(handle)); }

    void LoseAnchor(VoxelObserverCallbackQueue& callbackQueue) override
    {
        Remaining--;
        if (isComplete && Remaining == 0) callbackQueue.Enqueue(*this);
    }

    // The exchange gives back the old value, so only the first call is true and one Fastening is
    // queued once at most.
    bool TryMarkCallbackQueued() override { return !std::exchange(isQueued, true); }

    void InvokeCallbacks() override
    {
        if (owner) owner->OnDetached();
    }

    bool IsLost() const { return isComplete && Remaining == 0; }

    int Remaining = 0;

private:
    const Ref<VoxelsAttachment> owner;
    std::vector<std::shared_ptr<VoxelAnchorHandle>> handles;
    bool isComplete = false, isQueued = false;
};

void VoxelsAttachment::Mark(Marks<VoxelsAttachment>& marks)
{
    marks.OnlyOne();
}

int VoxelsAttachment::RemainingAnchors() const
{
    return fastening ? fastening->Remaining : 0;
}

bool VoxelsAttachment::IsDetached() const
{
    return fastening && fastening->IsLost();
}

void VoxelsAttachment::OnEnabled()
{
    // A Fastening that has lost all its cells is kept too. Switching the object off and on
    // therefore doesn't fasten it again; that takes TryRecover.
    if (!fastening) Fasten();
}

void VoxelsAttachment::OnDestroyed()
{
    fastening.reset();
}

bool VoxelsAttachment::TryRecover()
{
    if (IsDestroyed()) return false;
    Fasten();
    return fastening && !IsDetached();
}

/// A cell that is named twice holds once.
void VoxelsAttachment::Fasten()
{
    std::set<std::tuple<int, int, int, int>> seen;
    VoxelObserverCallbackQueue callbackQueue;
    const auto fresh = std::make_shared<Fastening>(*this);
    const auto hold = [&](const VoxelsAttachmentBinding& binding, IVec3 cell) {
        const int container = binding.Container.InstanceId();
        // Voxels and Boxes may overlap: a cell named in both is inserted once, and only that time
        // reaches Hold. A box with a size of 0 names no cell.
        if (seen.emplace(container, cell.x, cell.y, cell.z).second)
            fresh->Hold(binding.Container.Get(), cell, callbackQueue);
    };
    for (const VoxelsAttachmentBinding& binding : Bindings)
    {
        for (const IVec3 cell : binding.Voxels)
            hold(binding, cell);
        for (const auto& [x, y, z, sizeX, sizeY, sizeZ] : binding.Boxes)
            for (int k = z; k < z + sizeZ; k++)
                for (int j = y; j < y + sizeY; j++)
                    for (int i = x; i < x + sizeX; i++)
                        hold(binding, {i, j, k});
    }
    // The old Fastening is let go here, after the new one has registered. Without any named cell
    // there is none, so IsDetached stays false and OnDetach isn't raised.
    fastening = seen.empty() ? nullptr : fresh;
    if (!fastening) return;
    fastening->Close(callbackQueue);
    callbackQueue.Drain();
}

} // namespace Cindrel
