/*
 * Turns cells taken from another voxel object into one with a body of its own, in stages.
 * Preparing places the object and fills it, from a grid or from a transfer, and then sets
 * isPrepared. Committing completes a transfer and has to come before publishing, which clears
 * isPrepared and sets the body moving. Dropping undoes a preparation that won't be published.
 */
#include "voxels/effects/VoxelFragment.h"

#include "engine/core/Errors.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "voxels/VoxelRuntimeStateTransfer.h"
#include "voxels/VoxelsContainer.h"

namespace Cindrel
{

using namespace Engine;

FragmentCells::FragmentCells(RemovedVoxelBuffer cells)
    : Summary(RemovedVoxelReductions::Summarize(cells)),
      Grid(Summary.BoundsSize.x, Summary.BoundsSize.y, Summary.BoundsSize.z)
{
    // Cells move from the source's coordinates to the grid's: with a lowest corner of (10, 5, 6),
    // cell (12, 5, 7) becomes (2, 0, 1).
    RemovedVoxelReductions::FillFragmentData(cells, Summary.BoundsMin, Grid);
}

void VoxelFragment::Mark(Marks<VoxelFragment>& marks)
{
    marks.OnlyOne();
    marks.Needs<Cindrel::VoxelsContainer>();
    marks.Needs<RigidBody>();
}

VoxelsContainer& VoxelFragment::VoxelsContainer() const
{
    if (!voxelsContainer) voxelsContainer = Get<Cindrel::VoxelsContainer>();
    return *voxelsContainer;
}

RigidBody& VoxelFragment::Body() const
{
    if (!body) body = Get<RigidBody>();
    return *body;
}

Task<> VoxelFragment::PrepareSpawnAsync(const VoxelDestructionEffectContext& context, FragmentCells cells)
{
    Transform& place = GetTransform();
    place.SetPose(TransformPoint(context.LocalToWorldMatrix, Vec3(cells.Origin())), context.WorldRotation);
    place.SetLocalScale(context.WorldScale);
    if (MeshRenderer* const renderer = VoxelsContainer().MeshRenderer()) renderer->Materials = {context.Material};
    OnPlaced(context, cells);
    // Moved only now, because Origin() above and OnPlaced still have to see whether there is a
    // transfer.
    transfer = std::move(cells.Transfer);
    return Fill(std::move(cells.Grid), UseToken());
}

Task<> VoxelFragment::Fill(VoxelGrid grid, Token use)
{
    co_await (transfer ? VoxelsContainer().InitializeRuntimeStateTransferAsync(transfer)
                       : VoxelsContainer().InitializeRuntimeDataAsync(std::move(grid)));
    // The object may have been given up during the wait. Throwing here leaves isPrepared false, so
    // it can't be published.
    use.ThrowIfCancelled();
    OnFilled();
    isPrepared = true;
}

void VoxelFragment::ValidatePreparedSpawn() const
{
    if (!isPrepared) throw InvalidOperationError("A voxel fragment must be prepared before it is published.");
    if (transfer) transfer->ValidateTargetPreparation(VoxelsContainer());
}

void VoxelFragment::CommitPreparedState()
{
    ValidatePreparedSpawn();
    // The field is emptied before the commit, so a later DropPreparedState finds nothing to
    // dispose of.
    if (const auto committed = std::exchange(transfer, nullptr)) committed->CommitTarget();
}

void VoxelFragment::PublishPreparedSpawn(const FragmentLaunchData& launch)
{
    ValidatePreparedSpawn();
    isPrepared = false;
    Body().SetMass(launch.Mass);
    Object().SetActive(true);
    Body().SetVelocity(launch.LinearVelocity);
    Body().SetAngularVelocity(launch.AngularVelocity);
    if (launch.Force != Vec3(0)) Body().AddForce(launch.Force, launch.ForceMode);
    Body().Wake();
}

void VoxelFragment::DropPreparedState()
{
    isPrepared = false;
    if (const auto dropped = std::exchange(transfer, nullptr)) dropped->Dispose();
}

} // namespace Cindrel
