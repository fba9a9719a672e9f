/*
 * Passes the mesh that an object shows on to its physics collider, at once or after a cooldown.
 * Follow stores the newest mesh; the urgent path assigns it directly, the other goes through the
 * FollowLater loop, whose rounds wait, bake and then assign. colliderUpdateVersion ties the two
 * paths together: raising it makes a round under way give up.
 */
#include "voxels/mesh/VoxelCollider.h"

#include "engine/async/Combine.h"
#include "engine/async/FrameLoop.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/ProfileScope.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/scene/SceneObject.h"
#include "voxels/grid/JobLatency.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

struct BakeMeshJob
{
    std::shared_ptr<const MeshData> Data;
    bool IsConvex;

    void Execute() const
    {
        // Asked here and not when scheduling, because the data may still be waiting for the job
        // that fills it.
        if (Data->VertexCount() == 0) return;
        const ProfileScope scope("Cindrel.Collider.Bake");
        CollisionMesh::Bake(Data, IsConvex);
    }
};

} // namespace

VoxelCollider::VoxelCollider(SceneObject& object, VoxelColliderGenerationMode mode, bool bakesInJobs)
    : mode(mode), bakesInJobs(bakesInJobs)
{
    switch (mode)
    {
    case VoxelColliderGenerationMode::None:
        return;
    case VoxelColliderGenerationMode::Mesh:
        meshCollider = object.GetOrAdd<MeshCollider>();
        return;
    case VoxelColliderGenerationMode::BoundingBox:
        boxCollider = object.GetOrAdd<BoxCollider>();
        return;
    }
    throw ArgumentOutOfRangeError("colliderGenerationMode", std::to_string(static_cast<int>(mode)));
}

JobHandle VoxelCollider::Bake(std::shared_ptr<const MeshData> data, const JobHandle& after) const
{
    // Gives back the earlier handle, so callers can wait on the result whether or not there is
    // anything to bake.
    if (!bakesInJobs || !meshCollider) return after;
    return Jobs::Schedule(BakeMeshJob{std::move(data), meshCollider->IsConvex()}, after);
}

Task<> VoxelCollider::Prepare(std::shared_ptr<Mesh> mesh, Token token)
{
    if (!meshCollider || !mesh || mesh->IsEmpty() || !mesh->Data()) co_return;
    if (CollisionMesh::IsBaked(*mesh->Data(), meshCollider->IsConvex())) co_return;
    const JobHandle baked = Bake(mesh->Data());
    co_await JobLatency::WaitAsync(baked, token);
    if (!token.IsCancelled()) baked.Complete();
}

void VoxelCollider::Follow(std::shared_ptr<Mesh> mesh, bool isUrgent)
{
    followed = std::move(mesh);
    if (isUrgent || !followed || !UsesMesh())
    {
        // Makes a round under way give up and takes back a request for another, so that an older
        // mesh can't replace this one later.
        colliderUpdateVersion++;
        isUpdateRequested = false;
        Assign(followed);
        return;
    }
    isUpdateRequested = true;
    if (!isUpdating) Forget(FollowLater());
}

Task<> VoxelCollider::FollowLater()
{
    isUpdating = true;
    while (std::exchange(isUpdateRequested, false))
    {
        // Settle turns a failure into a value. If it left the loop instead, isUpdating would stay
        // set and no later round would start.
        const Outcome<> outcome = co_await Settle(FollowOnce());
        if (outcome.IsFailed()) Log::Exception(outcome.Failure(), meshCollider.Get());
    }
    isUpdating = false;
}

Task<> VoxelCollider::FollowOnce()
{
    const auto isOvertaken = [this, version = colliderUpdateVersion] {
        return version != colliderUpdateVersion || !meshCollider;
    };
    const Moment end(ColliderUpdateCooldown, Time::Unscaled);
    co_await WaitUntil([&] { return isOvertaken() || end.HasCome(); });
    if (isOvertaken()) co_return;
    // Read only after the wait: with A followed at 0 s and B at 0.1 s, the round takes B at about
    // 0.2 s. The copy makes sure that the mesh baked is the one assigned, even if Follow brings
    // another meanwhile.
    const std::shared_ptr<Mesh> mesh = followed;
    co_await Prepare(mesh, {});
    // Asked again, as an urgent mesh may have come during the bake.
    if (!isOvertaken()) Assign(mesh);
}

void VoxelCollider::Assign(const std::shared_ptr<Mesh>& mesh)
{
    const ProfileScope scope("Cindrel.Collider.Publish");
    const bool isSolid = mesh && !mesh->IsEmpty();
    if (meshCollider)
    {
        meshCollider->SetMesh(isSolid ? mesh : nullptr);
        meshCollider->SetEnabled(isSolid);
    }
    if (boxCollider)
    {
        if (isSolid) boxCollider->SetCenter(mesh->Bounds().Center());
        if (isSolid) boxCollider->SetSize(mesh->Bounds().Size());
        boxCollider->SetEnabled(isSolid);
    }
}

} // namespace Cindrel
