/*
 * Carries one effect from hidden preparation into sight, through phases that the copies of an
 * operation share. An owner awaits the readiness, asks ValidateCanPublish, commits, publishes and
 * awaits the completion; Execute does the same in one coroutine. Commit, publish and cancel look
 * at the shared phase before they reach the publication, so repeating one does nothing. A default
 * operation passes through as an empty success.
 */
#include "voxels/damage/VoxelDestructionEffect.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"

namespace Cindrel
{

using namespace Engine;

VoxelDestructionEffectContext::VoxelDestructionEffectContext(
    DestructibleVoxels& source, const Cindrel::DamageShape& shape, const DamageImpact& impact,
    std::shared_ptr<VoxelScatterProfileDefinition> scatterProfileOverride, VoxelRemovalReason reason,
    std::int64_t requestId, std::int64_t batchId, std::optional<Vec3> detachPivotWorld)
    : Layer(source.Object().Layer()), DamageShape(shape), Impact(impact),
      ScatterProfileOverride(std::move(scatterProfileOverride)), Reason(reason), RequestId(requestId), BatchId(batchId),
      Source(source), SourceRigidbody(source.Object().GetInParents<RigidBody>(Inactive::Include)),
      SourceScene(source.GetScene())
{
    // Copies, so that work which ends later still has the object's place at the removal. The
    // object must still have its container at this moment.
    const Transform& place = source.VoxelsContainer()->GetTransform();
    LocalToWorldMatrix = place.LocalToWorld();
    WorldRotation = place.Rotation();
    WorldScale = place.LossyScale();
    if (const MeshRenderer* renderer = source.VoxelsContainer()->MeshRenderer();
        renderer && !renderer->Materials.empty())
        Material = renderer->Materials.front();
    if (detachPivotWorld && IsFinite(*detachPivotWorld)) DetachPivotWorld = detachPivotWorld;
}

VoxelDestructionEffectOperation::VoxelDestructionEffectOperation(
    Task<bool> readiness, Task<Result> completion, std::shared_ptr<VoxelDestructionEffectPublication> publication,
    Requirements requirements)
    : state(std::make_shared<OperationState>(std::move(readiness), std::move(completion), std::move(publication),
                                             requirements))
{}

Task<bool> VoxelDestructionEffectOperation::Readiness() const
{
    return state ? state->Readiness : Task<bool>(true);
}

Task<VoxelDestructionEffectResult> VoxelDestructionEffectOperation::Completion() const
{
    return state ? state->Completion : Task<Result>(Result());
}

bool VoxelDestructionEffectOperation::Requires(Requirements requirement) const
{
    // An exact match, not a test of flags. A default operation answers false even for None.
    return state && state->Needs == requirement;
}

bool VoxelDestructionEffectOperation::ValidateCanPublish() const
{
    if (!state) return true;
    if (state->Phase != OperationPhase::Prepared) return state->Phase != OperationPhase::Cancelled;
    return !state->Publication || state->Publication->ValidateCanPublish();
}

void VoxelDestructionEffectOperation::CommitPreparedState() const
{
    if (!state || state->Phase != OperationPhase::Prepared) return;
    if (state->Publication) state->Publication->CommitPreparedState();
    // The phase moves on after the call has returned. If that throws, the operation stays
    // Prepared, and Cancel can still reach the publication.
    state->Phase = OperationPhase::Committed;
}

void VoxelDestructionEffectOperation::Publish() const
{
    CommitPreparedState();
    if (!state || state->Phase != OperationPhase::Committed) return;
    if (state->Publication) state->Publication->Publish();
    state->Phase = OperationPhase::Published;
}

void VoxelDestructionEffectOperation::Cancel() const
{
    // Relies on the order of OperationPhase: Published and Cancelled come last, so both end here,
    // while a committed operation can still be cancelled.
    if (!state || state->Phase >= OperationPhase::Published) return;
    state->Phase = OperationPhase::Cancelled;
    if (state->Publication) state->Publication->Cancel();
}

VoxelDestructionEffectResult VoxelDestructionEffectOperation::GetCompletedResultOrDefault() const
{
    return state && state->Completion.IsDone() ? state->Completion.Result() : Result();
}

Task<VoxelDestructionEffectResult> VoxelDestructionEffectOperation::Execute(VoxelDestructionEffectOperation operation)
{
    try
    {
        if (co_await operation.Readiness() && operation.ValidateCanPublish())
        {
            operation.Publish();
            co_return co_await operation.Completion();
        }
    }
    catch (...)
    {
        // If Publish threw, the phase isn't Published yet and this still cancels the publication.
        // After Published it does nothing.
        operation.Cancel();
        throw;
    }
    // Reached when the readiness or the validation said no. Cancel comes before the result is
    // read, since it may end the completion with counts worth reporting, as FragmentBatch does.
    operation.Cancel();
    co_return operation.GetCompletedResultOrDefault();
}

} // namespace Cindrel
