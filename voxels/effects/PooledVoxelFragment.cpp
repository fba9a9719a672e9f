#include "voxels/effects/PooledVoxelFragment.h"

#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxelsContainer.h"

#include <cmath>

namespace Cindrel
{

using namespace Engine;

void PooledVoxelFragment::OnMade()
{
    VoxelsContainer().SetUsesOneShotMeshGeneration(!Get<DestructibleVoxels>());
}

/// The box around a crooked lump is far larger than the lump, and would wedge it into the hole that it leaves. One of
/// the lump's own volume lets it out.
void PooledVoxelFragment::OnFilled()
{
    const VoxelGrid& cells = VoxelsContainer().Data;
    const float filled =
        static_cast<float>(VoxelsContainer().VoxelsCount()) / static_cast<float>(cells.NativeArray.Length());
    if (BoxCollider* const box = Get<BoxCollider>()) box->SetSize(box->Size() * std::cbrt(filled));
}

void PooledVoxelFragment::PublishPreparedSpawn(const FragmentLaunchData& launch)
{
    returnTime.emplace(lifetime, Time::Scaled);
    VoxelFragment::PublishPreparedSpawn(launch);
}

bool PooledVoxelFragment::ShouldReturnToPool() const
{
    return returnTime && returnTime->HasCome();
}

Task<> PooledVoxelFragment::PutAway()
{
    returnTime.reset();
    Object().SetActive(false);
    DropPreparedState();
    co_await VoxelsContainer().ResetRuntimeDataAsync();
}

void PooledVoxelFragment::OnDestroyed()
{
    VoxelFragment::OnDestroyed();
    LeavePool();
}

} // namespace Cindrel
