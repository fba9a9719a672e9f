/*
 * Keeps the list of voxel containers that shape the light, and gathers the boxes in the world
 * where they have changed. Scan fills the list and subscribes to edits; FindBounds captures where
 * each container lies, and CollectSources hands those captured to the rasterizer.
 * DetectAvailabilityChanges compares the last capture with the present, to notice containers that
 * come or go. Both kinds of change end in AddPending, whose time stamp lets the update loop wait
 * for quiet.
 */
#include "game/lighting/voxels/VoxelGISceneTracker.h"

#include "engine/core/Clock.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/lighting/voxels/VoxelGIRasterizer.h"
#include "voxels/VoxelsContainer.h"

#include <algorithm>

namespace KV
{

using Cindrel::VoxelsContainer;

bool VoxelGISceneTracker::Tracked::IsUsable(bool isSceneHidden) const
{
    // In a hidden scene the containers' own state tells nothing, so the one last seen while it was
    // shown counts.
    return Container && Container->IsInitialized() && Container->Data.IsCreated() &&
           (isSceneHidden ? IsActiveWhenVisible : Container->IsActive());
}

bool VoxelGISceneTracker::Tracked::TryCapture(bool isSceneHidden)
{
    if (!isSceneHidden && Container) IsActiveWhenVisible = Container->IsActive();
    // Without a usable container there are no bounds: their absence is how
    // DetectAvailabilityChanges knows that it was gone before.
    Bounds.reset();
    if (!IsUsable(isSceneHidden)) return false;
    Bounds = TransformBox(Container->GetTransform().LocalToWorld(), {Vec3(0), Vec3(Container->Data.Size())});
    return true;
}

void VoxelGISceneTracker::Scan(const Scene& scene)
{
    std::vector<VoxelsContainer*> found;
    for (const SceneObject* root : scene.Roots())
    {
        // Inactive ones are tracked too, as they may be switched on later.
        root->GetAllInChildren<VoxelsContainer>(found, Inactive::Include);
        for (VoxelsContainer* container : found)
            if (const MeshRenderer* renderer = container->MeshRenderer(); renderer && renderer->StaticShadowCaster)
                Track(*container);
    }
}

void VoxelGISceneTracker::Track(VoxelsContainer& container)
{
    Tracked& tracked = containers.emplace_back();
    tracked.Container = container;
    tracked.Changes = container.VoxelDataMutated.Subscribe([this](VoxelsContainer& changed, IVec3 min, IVec3 max) {
        // `max` is the last voxel changed, not the one after it: an edit of voxel 3 alone spans 3
        // to 4.
        AddPending(TransformBox(changed.GetTransform().LocalToWorld(), {Vec3(min), Vec3(max + IVec3(1))}));
    });
}

bool VoxelGISceneTracker::AreContainersReady() const
{
    return std::ranges::all_of(containers, [](const Tracked& tracked) {
        const Ref<VoxelsContainer>& container = tracked.Container;
        // Containers that are gone or inactive don't hold up the build.
        return !container || !container->IsActive() || (container->IsInitialized() && container->Data.IsCreated());
    });
}

std::optional<Box> VoxelGISceneTracker::FindBounds(const VoxelGIShadowBounds& sun)
{
    std::optional<Box> all;
    for (Tracked& tracked : containers)
    {
        // TryCapture must come first, since it fills the bounds that the sun test reads.
        if (!tracked.TryCapture(isSceneHidden()) || !sun.Intersects(*tracked.Bounds)) continue;
        if (all)
            all->Encapsulate(*tracked.Bounds);
        else
            all = tracked.Bounds;
    }
    return all;
}

VoxelGISceneTracker::Sources VoxelGISceneTracker::CollectSources(const Box& region, const VoxelGIGrid& grid) const
{
    Sources sources;
    for (const Tracked& tracked : containers)
    {
        if (!tracked.IsUsable(isSceneHidden()) || !tracked.Bounds || !tracked.Bounds->Intersects(region)) continue;
        // The order of the containers decides whose colour wins in a shared cell. Owners are added
        // in step, so equal indices belong together.
        sources.All.emplace_back(tracked.Container->Data, tracked.Container->GetTransform().LocalToWorld(), grid);
        sources.Owners.push_back(tracked.Container);
    }
    return sources;
}

void VoxelGISceneTracker::DetectAvailabilityChanges()
{
    if (isSceneHidden()) return;
    for (Tracked& tracked : containers)
    {
        // Copied before TryCapture clears it: when a container vanishes, its last box is the only
        // trace of where light must be solved again.
        const std::optional<Box> before = tracked.Bounds;
        const bool isUsable = tracked.TryCapture(false);
        if (before && !isUsable) AddPending(*before);
        if (!before && isUsable) AddPending(*tracked.Bounds);
    }
}

void VoxelGISceneTracker::AddPending(const Box& box)
{
    pending.push_back(box);
    // Starts the settling delay of the update loop anew.
    lastChangeTime = Clock::Current().UnscaledNow();
}

} // namespace KV
