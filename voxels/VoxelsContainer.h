#pragma once

#include "engine/core/Event.h"
#include "engine/jobs/Jobs.h"
#include "engine/scene/Component.h"
#include "voxels/grid/NativeArray3d.h"
#include "voxels/grid/RuntimeVoxelBaseline.h"
#include "voxels/grid/SharedVoxelData.h"
#include "voxels/grid/VoxelAnchors.h"
#include "voxels/mesh/MeshRebuildPublication.h"
#include "voxels/mesh/VoxelCollider.h"

#include <memory>
#include <optional>
#include <string>

namespace Engine
{
class MeshFilter;
class MeshRenderer;
} // namespace Engine

namespace Cindrel
{

class VoxelMeshPublisher;
class VoxelRuntimeStateTransfer;
class VoxModelAsset;

/// One voxel object: a grid of coloured cells that draws itself, is solid, and can be changed cell by cell. It loads
/// its model when it starts, and shares the model's grid and mesh with all others until somebody writes:
///
///     container.CompleteVoxelDataReadDependencies();     // no job reads any more, and the grid is this object's own
///     container.Data(x, y, z) = 0;
///     container.MarkVoxelDataMutated(min, max);          // everybody hears of it; the mesh is still the old one
///     MeshRebuildPublication mesh = container.StageMeshRebuild(false);
///     if (co_await mesh.Readiness() && mesh.ValidateCanPublish()) mesh.Publish();
///
/// A cell is a cube of one unit in the object's own space; cell (0, 0, 0) begins at its origin. One that was never
/// active works all the same: pools fill their objects before they wake.
class VoxelsContainer : public Engine::Component
{
public:
    VoxelsContainer();
    ~VoxelsContainer() override;

    /// The live cells; empty while there are none. Read them at any time, write as shown above.
    VoxelGrid Data;

    /// Setting it loads nothing: that is what Start and Reload do.
    const std::shared_ptr<VoxModelAsset>& Asset() const { return asset; }

    void SetAsset(std::shared_ptr<VoxModelAsset> value) { asset = std::move(value); }

    /// Takes effect before the first mesh.
    VoxelColliderGenerationMode ColliderGenerationMode() const { return colliderGenerationMode; }

    void SetColliderGenerationMode(VoxelColliderGenerationMode value) { colliderGenerationMode = value; }

    /// Added when the object has none.
    Engine::MeshFilter& MeshFilter() const;

    /// Null when the object isn't drawn.
    Engine::MeshRenderer* MeshRenderer() const;

    /// It holds the cells that it should, and shows them.
    bool IsInitialized() const { return isInitialized; }

    /// Others look at the same cells, so nobody may write.
    bool IsDataShared() const { return sharedData && Data.SameBuffer(sharedData.Grid()); }

    /// Solid cells. Walks the grid.
    int VoxelsCount() const;

    /// All six neighbours are inside the grid and solid.
    bool IsVoxelInner(int x, int y, int z) const;

    /// The nearest place in the world where a cell is solid, if there is one within that distance.
    std::optional<Engine::Vec3> TryGetClosestVoxelPoint(Engine::Vec3 worldPoint, float maxDistance) const;

    /// Cells were changed: those between the two corners, both included.
    Engine::Event<VoxelsContainer&, Engine::IVec3, Engine::IVec3> VoxelDataMutated;

    // ---- Data. What was asked for last wins, however long it takes.

    /// Back to the captured baseline, or else to the model.
    Engine::Task<> Reload();

    /// Takes cells in the form of VoxDataCodec, which Serialize gives.
    Engine::Task<> Deserialize(std::string bytes, bool rebuildMesh);
    std::string Serialize() const;

    /// Fills an inactive object from a pool. From the call on the grid is its own.
    Engine::Task<> InitializeRuntimeDataAsync(VoxelGrid ownedData);

    /// Ends without cells, mesh, collider and baseline.
    Engine::Task<> ResetRuntimeDataAsync();

    /// Remembers the present cells for Reload.
    void CaptureRuntimeBaseline();

    bool HasRuntimeBaseline() const { return runtimeBaseline != nullptr; }

    int RuntimeBaselineLength() const { return runtimeBaseline ? runtimeBaseline->ByteLength() : 0; }

    /// Grows whenever another grid becomes Data.
    std::uint64_t DataReplacementVersion() const { return dataReplacementVersion; }

    /// The number of solid cells as the model knows it, or -1.
    int InitialOccupiedVoxelCountHint() const;

    // ---- Reading in jobs, and writing

    /// Whoever writes waits for this job first. Jobs hold their own copy of the grid, and so survive its replacement.
    void RegisterVoxelDataReadDependency(const Engine::JobHandle& reader);

    /// To be called before each round of writing: gives the object cells of its own, and waits for all jobs that read
    /// them.
    void CompleteVoxelDataReadDependencies();
    void CompleteVoxelDataReaders();
    void EnsureExclusiveData();

    /// To be called after writing. Without a box, all cells were.
    void MarkVoxelDataMutated(Engine::IVec3 min, Engine::IVec3 max);
    void MarkVoxelDataMutated();

    /// False while the object ends, is being reset, or still waits for a mesh that RebuildMesh has promised.
    bool IsReadyForVoxelMutation() const;

    /// Its end has begun.
    bool IsRuntimeDestroyed() const { return isDestroyed; }

    // ---- Meshes

    /// Shows the present cells as soon as possible, and ends then. Without force the collider follows a little later.
    Engine::Task<> RebuildMesh(bool forceUpdateCollider);

    /// Makes a mesh of the present cells, or takes the old one away, and holds that back until it is published.
    MeshRebuildPublication StageMeshRebuild(bool forceUpdateCollider);
    MeshRebuildPublication StageMeshClear();

    /// The shown mesh is that of the present cells.
    bool PublishedMeshMatchesData() const;

    /// For objects that are meshed once, such as debris: nothing is remembered for the next time.
    void SetUsesOneShotMeshGeneration(bool value);

    // ---- Anchors

    /// Things that hang on single cells. Whoever removes cells tells the anchors, too.
    VoxelAnchorRegistry& Anchors() { return anchors; }

    // ---- Hand-over

    /// Begins to give the live cells, and the mesh if it shows exactly these, to another object. That one's anchors
    /// report to the queue, if there is one.
    std::shared_ptr<VoxelRuntimeStateTransfer>
    CreateRuntimeStateTransfer(bool meshMatchesCurrentData,
                               std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks = {});

    /// Makes this inactive object ready to take over what is handed to it.
    Engine::Task<> InitializeRuntimeStateTransferAsync(std::shared_ptr<VoxelRuntimeStateTransfer> transfer);

    /// Gives the cells up though nobody takes them. `transfer` is the hand-over that has come to nothing, or null.
    void ValidateWholeDetachWithoutTransfer(const VoxelRuntimeStateTransfer* transfer) const;
    void CommitWholeDetachWithoutTransfer(const VoxelRuntimeStateTransfer* transfer);

    void Start() override;
    void OnDestroyed() override;

    static void Mark(Engine::Marks<VoxelsContainer>& marks);

private:
    friend class VoxelRuntimeStateTransfer;

    VoxelMeshPublisher& Meshes() const;

    Engine::Task<> LoadAtStart();
    Engine::Task<> LoadAssetData(bool keepsMesh);
    Engine::Task<> ReplaceData(VoxelGrid loadedData, bool rebuildMesh, SharedVoxelData loadedDataSource = {});
    void AssignData(VoxelGrid data, SharedVoxelData source = {});
    void ReleaseData();

    Engine::Task<> FillRuntimeData(VoxelGrid ownedData);

    // The steps of a hand-over on its two sides:
    Engine::Task<> PrepareTransferredData(std::shared_ptr<VoxelRuntimeStateTransfer> transfer);
    void GiveDataAway(VoxelsContainer& taker);
    void TakeTransferredData();
    void ForgetTransfer(const VoxelRuntimeStateTransfer& cancelled);

    /// Where anchors report that are lost with the grid, and whether the caller has to drain it.
    std::pair<std::shared_ptr<VoxelObserverCallbackQueue>, bool> LifecycleCallbacks() const;
    void ValidateAnchors();

    std::shared_ptr<VoxModelAsset> asset;
    bool updateMeshFilterOnStart = false; // also when the filter has a mesh
    bool useBakeJob = true;
    VoxelColliderGenerationMode colliderGenerationMode = VoxelColliderGenerationMode::Mesh;

    SharedVoxelData sharedData; // what Data was taken from, as long as nobody has written
    std::shared_ptr<const RuntimeVoxelBaseline> runtimeBaseline;
    std::uint64_t dataReplacementVersion = 0;
    std::uint64_t lastLoad = 0; // the one that counts: older ones that are still waiting give up
    Engine::JobHandle readers;
    bool isInitialized = false, isDestroyed = false, isRuntimeResetting = false;

    mutable Engine::Ref<Engine::MeshFilter> meshFilter;
    mutable Engine::Ref<Engine::MeshRenderer> meshRenderer;
    mutable std::shared_ptr<VoxelMeshPublisher> meshes; // made when it is first needed
    bool usesOneShotMeshGeneration = false;

    VoxelAnchorRegistry anchors{Data};
    std::shared_ptr<VoxelObserverCallbackQueue> lifecycleCallbacks = std::make_shared<VoxelObserverCallbackQueue>();
    std::shared_ptr<VoxelRuntimeStateTransfer> incomingTransfer, outgoingTransfer;

    BOOST_DESCRIBE_CLASS(VoxelsContainer, (Component), (), (),
                         (asset, updateMeshFilterOnStart, useBakeJob, colliderGenerationMode))
};

} // namespace Cindrel
