#pragma once

#include "engine/core/Ref.h"
#include "engine/core/Subscription.h"
#include "engine/scene/Scene.h"
#include "game/lighting/voxels/VoxelGIGrid.h"

#include <functional>
#include <optional>
#include <vector>

namespace Cindrel
{
class VoxelsContainer;
}

namespace KV
{

struct VoxelGISource;

/// The voxel objects that shape a level's light: those that cast still shadows. It notes where they change, appear and
/// go. While the level sleeps behind another screen they count as they were seen last.
class VoxelGISceneTracker
{
public:
    explicit VoxelGISceneTracker(std::function<bool()> isSceneHidden) : isSceneHidden(std::move(isSceneHidden)) {}

    /// Once, when the level stands. What is made later only receives light.
    void Scan(const Scene& scene);

    bool AreContainersReady() const;

    /// Around all that the sun reaches; nothing when there is none.
    std::optional<Box> FindBounds(const VoxelGIShadowBounds& sun);

    /// With their owners, who must hear of jobs that read them.
    struct Sources
    {
        std::vector<VoxelGISource> All;
        std::vector<Ref<Cindrel::VoxelsContainer>> Owners;
    };

    Sources CollectSources(const Box& region, const VoxelGIGrid& grid) const;

    void DetectAvailabilityChanges();

    bool HasPendingChanges() const { return !pending.empty(); }

    double LastChangeTime() const { return lastChangeTime; }

    /// The boxes that have changed since the last call.
    std::vector<Box> TakePending() { return std::exchange(pending, {}); }

private:
    struct Tracked
    {
        bool IsUsable(bool isSceneHidden) const;
        bool TryCapture(bool isSceneHidden);

        Ref<Cindrel::VoxelsContainer> Container;
        Subscription Changes;
        bool IsActiveWhenVisible = true;
        std::optional<Box> Bounds; // when it was usable last
    };

    void Track(Cindrel::VoxelsContainer& container);
    void AddPending(const Box& box);

    std::function<bool()> isSceneHidden;
    std::vector<Tracked> containers;
    std::vector<Box> pending;
    double lastChangeTime = 0;
};

} // namespace KV
