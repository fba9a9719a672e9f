/*
 * Lets a broken-off piece stay in the world as something that can break again, and keeps a list of
 * such pieces. OnPlaced copies the settings for breaking from the source object, and OnFilled
 * captures the baseline of the piece's own voxels. Enabling and disabling keep the list current
 * for Awake.
 */
#include "voxels/effects/PersistentVoxelFragment.h"

#include "engine/host/Application.h"
#include "engine/physics/MeshCollider.h"
#include "engine/scene/SceneObject.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

// Hangs on the current application. The pointers own nothing, so each fragment has to take itself
// out in OnDisabled.
struct AwakeFragments
{
    std::vector<PersistentVoxelFragment*> All;

    static std::vector<PersistentVoxelFragment*>& Current()
    {
        return Application::Current().Shared<AwakeFragments>().All;
    }
};

} // namespace

std::vector<PersistentVoxelFragment*> PersistentVoxelFragment::Awake()
{
    return AwakeFragments::Current();
}

void PersistentVoxelFragment::OnEnabled()
{
    AwakeFragments::Current().push_back(this);
}

void PersistentVoxelFragment::OnDisabled()
{
    std::erase(AwakeFragments::Current(), this);
}

void PersistentVoxelFragment::Mark(Marks<PersistentVoxelFragment>& marks)
{
    marks.Needs<DestructibleVoxels>();
}

std::string PersistentVoxelFragment::FindFault() const
{
    // Only Mesh mode puts a demand on the collider, and there a missing one is as much a fault as
    // one that isn't convex.
    if (VoxelsContainer().ColliderGenerationMode() != VoxelColliderGenerationMode::Mesh) return {};
    const MeshCollider* const collider = Get<MeshCollider>();
    if (collider && collider->IsConvex()) return {};
    return Name() + " uses mesh collider generation and requires a convex MeshCollider.";
}

/// It holds together and breaks as the whole did. What was held by others alone stands on its lowest layer now.
void PersistentVoxelFragment::OnPlaced(const VoxelDestructionEffectContext& context, const FragmentCells& cells)
{
    // A piece cut out of the source is described by its origin and bounds, while a transferred
    // whole passes no size.
    const auto size = cells.Transfer ? std::nullopt : std::optional(cells.Summary.BoundsSize);
    DestructibleVoxels& own = *Get<DestructibleVoxels>();
    own.CopyRuntimeConfigurationFrom(*context.Source, cells.Origin(), size);
    // One copied face or box is enough to keep the copied support as it is.
    if (own.SupportFaces() == VoxelSupportFaces::None && own.SupportBoxes().empty())
        own.SetSupportConfiguration(VoxelSupportFaces::NegativeY, {});
}

void PersistentVoxelFragment::OnFilled()
{
    VoxelsContainer().CaptureRuntimeBaseline();
}

void PersistentVoxelFragment::GiveUp()
{
    Destroy(Object());
}

} // namespace Cindrel
