/*
 * Holds an object's cells and coordinates those who read, change and show them. Reading jobs
 * register their handles; a writer first calls CompleteVoxelDataReadDependencies, changes the
 * cells, then reports them with MarkVoxelDataMutated, which marks the mesh as outdated and tells
 * the listeners. Mesh work goes to a publisher made on first use. OnDestroyed closes all of this
 * down, and later calls for meshes get empty results.
 */
#include "voxels/VoxelsContainer.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelRuntimeStateTransfer.h"
#include "voxels/grid/VoxelClosestPointQuery.h"
#include "voxels/mesh/VoxelMeshPublisher.h"

#include <algorithm>

namespace Cindrel
{

using namespace Engine;

VoxelsContainer::VoxelsContainer() = default;
VoxelsContainer::~VoxelsContainer() = default;

void VoxelsContainer::Mark(Marks<VoxelsContainer>& marks)
{
    marks.OnlyOne();
    marks.Needs<Engine::MeshFilter>();
    marks.Needs<Engine::MeshRenderer>();
}

MeshFilter& VoxelsContainer::MeshFilter() const
{
    if (!meshFilter) meshFilter = Object().GetOrAdd<Engine::MeshFilter>();
    return *meshFilter;
}

MeshRenderer* VoxelsContainer::MeshRenderer() const
{
    if (!meshRenderer) meshRenderer = Get<Engine::MeshRenderer>();
    return meshRenderer.Get();
}

VoxelMeshPublisher& VoxelsContainer::Meshes() const
{
    if (!meshes)
    {
        // Made late, so it takes the settings as they stand at this moment; the one-shot flag is
        // kept in a field to be passed on here.
        meshes = std::make_shared<VoxelMeshPublisher>(const_cast<VoxelsContainer&>(*this), colliderGenerationMode,
                                                      useBakeJob);
        meshes->SetOneShot(usesOneShotMeshGeneration);
    }
    return *meshes;
}

// ---- What the cells are like

int VoxelsContainer::VoxelsCount() const
{
    // Counts the zeros in the whole array on each call, so the cost grows with the grid and not
    // with what is solid.
    return Data.NativeArray.Length() - static_cast<int>(std::ranges::count(Data.NativeArray, 0u));
}

bool VoxelsContainer::IsVoxelInner(int x, int y, int z) const
{
    // Cells outside the grid count as empty, so a cell on the grid's border is never inner.
    const auto isSolid = [&](int x, int y, int z) { return Data.IsCoordsValid(x, y, z) && Data(x, y, z) != 0; };
    return Data.IsCoordsValid(x, y, z) && isSolid(x - 1, y, z) && isSolid(x + 1, y, z) && isSolid(x, y - 1, z) &&
           isSolid(x, y + 1, z) && isSolid(x, y, z - 1) && isSolid(x, y, z + 1);
}

std::optional<Vec3> VoxelsContainer::TryGetClosestVoxelPoint(Vec3 worldPoint, float maxDistance) const
{
    // Written as a negation so that NaN is turned away along with negative distances.
    if (!(maxDistance >= 0) || !Data.IsCreated()) return {};
    const Transform& place = GetTransform();
    const auto found =
        VoxelClosestPointQuery::TryFind(Data, place.ToLocalPoint(worldPoint), place.LossyScale(), maxDistance);
    return found ? std::optional(place.ToWorldPoint(found->Point)) : std::nullopt;
}

int VoxelsContainer::InitialOccupiedVoxelCountHint() const
{
    // Only the lengths are compared, and the number is the model's own, so it stays the same after
    // cells are changed. -1 means that there is no hint.
    const bool isOfModel = asset && Data.IsCreated() && asset->DataLength() == Data.NativeArray.Length();
    return isOfModel ? asset->VoxelCount() : -1;
}

// ---- Reading in jobs, and writing

void VoxelsContainer::RegisterVoxelDataReadDependency(const JobHandle& reader)
{
    if (isDestroyed)
    {
        // Nobody will wait for this object's readers any more, so the wait happens here.
        reader.Wait();
        return;
    }
    // Finished readers are dropped, not combined, which keeps the chain of handles from growing.
    readers = readers.IsCompleted() ? reader : Jobs::Combine(std::array{readers, reader});
    // The source can still change its mind and write the cells that this object only borrows.
    if (incomingTransfer && incomingTransfer->Source())
        incomingTransfer->Source()->RegisterVoxelDataReadDependency(reader);
}

void VoxelsContainer::CompleteVoxelDataReaders()
{
    std::exchange(readers, {}).Wait();
}

void VoxelsContainer::CompleteVoxelDataReadDependencies()
{
    // Goes first, since a shared grid is copied and its readers forgotten; the wait below then
    // matters only for cells that were already this object's own.
    EnsureExclusiveData();
    CompleteVoxelDataReaders();
}

/// Jobs go on reading the model's cells; nobody reads the copy yet.
void VoxelsContainer::EnsureExclusiveData()
{
    if (IsDataShared())
    {
        Data = Data.Copy();
        readers = {};
    }
    sharedData = {};
}

void VoxelsContainer::MarkVoxelDataMutated(IVec3 min, IVec3 max)
{
    // The mesh is marked before the listeners run, so a listener that asks finds it out of date.
    if (meshes) meshes->MarkBoxChanged(min, max);
    VoxelDataMutated.RaiseEach("A listener to changed voxels failed: {0}", *this, min, max);
}

void VoxelsContainer::MarkVoxelDataMutated()
{
    if (meshes) meshes->MarkChanged();
    if (!Data.IsCreated()) return;
    // The box includes its upper corner, hence the minus one: a size of 16 ends at 15.
    VoxelDataMutated.RaiseEach("A listener to changed voxels failed: {0}", *this, IVec3(0), Data.Size() - IVec3(1));
}

bool VoxelsContainer::IsReadyForVoxelMutation() const
{
    // A mesh still to be shown also holds off changes; an object that has never needed a publisher
    // doesn't wait for one.
    return !isDestroyed && !isRuntimeResetting && (!meshes || meshes->HasShownAll());
}

// ---- Meshes

Task<> VoxelsContainer::RebuildMesh(bool forceUpdateCollider)
{
    // Asking Meshes() after the end would make a new publisher, so the check comes before it.
    return isDestroyed ? Task<>() : Meshes().Rebuild(forceUpdateCollider);
}

MeshRebuildPublication VoxelsContainer::StageMeshRebuild(bool forceUpdateCollider)
{
    return isDestroyed ? MeshRebuildPublication() : Meshes().StageRebuild(forceUpdateCollider);
}

MeshRebuildPublication VoxelsContainer::StageMeshClear()
{
    return isDestroyed ? MeshRebuildPublication() : Meshes().StageClear();
}

bool VoxelsContainer::PublishedMeshMatchesData() const
{
    // Without a publisher nothing has been shown, which counts as no match.
    return meshes && meshes->IsUpToDate();
}

void VoxelsContainer::SetUsesOneShotMeshGeneration(bool value)
{
    usesOneShotMeshGeneration = value;
    if (meshes) meshes->SetOneShot(value);
}

// ---- The end

void VoxelsContainer::OnDestroyed()
{
    // Set first, so that callbacks raised by the steps below already find the object closed to
    // changes and rebuilds.
    isDestroyed = true;
    const auto [callbacks, drains] = LifecycleCallbacks();
    anchors.LoseAll(*callbacks);
    if (meshes) meshes->Stop();
    // Both transfers end before the data is released, so that each can still sort out who keeps
    // the cells.
    if (outgoingTransfer) outgoingTransfer->Cancel();
    if (incomingTransfer) incomingTransfer->Cancel();
    ReleaseData();
    runtimeBaseline.reset();
    // Queued callbacks run last, when this object has let go of everything.
    if (drains) callbacks->Drain();
}

} // namespace Cindrel
