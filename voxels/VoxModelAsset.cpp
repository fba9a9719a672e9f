/*
 * Keeps a voxel model in encoded form and lends out one unpacked grid with its meshes, counting
 * the users. `ShareDataAsync` prepares grid and meshes in one job, stores them and returns a
 * SharedVoxelData, whose constructor and destructor raise and lower the count; at zero, grid and
 * meshes are dropped. `AcquireSharedData` makes no meshes and unpacks the grid on the spot if
 * there is none yet.
 */
#include "voxels/VoxModelAsset.h"

#include "engine/core/Errors.h"
#include "engine/data/Json.h"
#include "engine/physics/CollisionMesh.h"
#include "voxels/grid/JobLatency.h"
#include "voxels/grid/Voxel.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

constexpr std::uint64_t HashStart = 0xCBF29CE484222325, HashPrime = 0x100000001B3;

std::uint64_t MixHash(std::uint64_t hash, std::uint32_t value, std::uint64_t prime)
{
    return prime * (hash ^ value);
}

/// Unpacks a model, meshes it and works out its solid form, all in one job: there are many models at a time.
struct PrepareModelJob
{
    struct Result
    {
        VoxelGrid Grid;
        std::shared_ptr<MeshData> Render = std::make_shared<MeshData>(), Collider = std::make_shared<MeshData>();
    };

    std::string EncodedData;
    std::shared_ptr<Result> To;

    void Execute() const
    {
        To->Grid = VoxDataCodec::Decode(EncodedData);
        VoxelMeshGenerationPipeline::Run(To->Grid, {{To->Render}, {To->Collider, true}});
        CollisionMesh::Bake(To->Collider, false);
    }
};

} // namespace

// `grid` is made through `model`, so `model` has to be declared first in the class. If acquiring
// throws, the destructor doesn't run, and no user was counted either.
SharedVoxelData::SharedVoxelData(std::shared_ptr<VoxModelAsset> from)
    : model(std::move(from)), grid(model->AcquireSharedData())
{}

SharedVoxelData::~SharedVoxelData()
{
    if (model) model->ReleaseSharedData();
}

void VoxModelAsset::SetData(const VoxelGrid& grid, VoxDataCompression wantedCompression)
{
    // Encoding comes first and the numbers go to locals, so an exception here leaves the old data
    // in place.
    std::string bytes = VoxDataCodec::Encode(grid, wantedCompression);
    std::uint64_t hash = HashStart;
    for (const int size : {grid.SizeX, grid.SizeY, grid.SizeZ})
        hash = MixHash(hash, static_cast<std::uint32_t>(size), HashPrime);
    int solid = 0;
    for (int i = 0; i < grid.NativeArray.Length(); i++)
    {
        if (IsEmpty(grid.NativeArray[i])) continue;
        hash = MixHash(hash, static_cast<std::uint32_t>(i), HashPrime);
        solid++;
    }
    encodedData = std::move(bytes);
    sizeX = grid.SizeX;
    sizeY = grid.SizeY;
    sizeZ = grid.SizeZ;
    dataLength = grid.NativeArray.Length();
    voxelCount = solid;
    occupancyHash = hash <= 1 ? 1 : static_cast<std::int64_t>(hash);
    compression = wantedCompression;
}

void VoxModelAsset::SetSourceIds(int transformNodeId, int shapeNodeId, int modelDefinitionId, int referenceIndex)
{
    sourceTransformNodeId = transformNodeId;
    sourceShapeNodeId = shapeNodeId;
    sourceModelDefinitionId = modelDefinitionId;
    sourceReferenceIndex = referenceIndex;
}

std::string VoxModelAsset::ToFile() const
{
    return WriteJson(*this, Json::Plain) + "\n" + encodedData;
}

std::shared_ptr<VoxModelAsset> VoxModelAsset::FromFile(std::string name, std::string content)
{
    auto model = std::make_shared<VoxModelAsset>(std::move(name));
    // Only the first line break splits the file, so the encoded data may contain others, but the
    // JSON may not. Without a break `end` is the size: of 2 characters the JSON gets both, and
    // min(3, 2) leaves the data empty.
    const std::size_t end = std::min(content.find('\n'), content.size());
    ReadJson(std::string_view(content).substr(0, end), Json::Plain, TypeOf<VoxModelAsset>(), model.get());
    model->encodedData = content.substr(std::min(end + 1, content.size()));
    return model;
}

std::shared_ptr<Mesh> VoxModelAsset::ColliderOf(const std::shared_ptr<Mesh>& shown) const
{
    return shown && shown == sharedMeshes.Render ? sharedMeshes.Collider : nullptr;
}

VoxelGrid VoxModelAsset::CreateData() const
{
    if (!HasData()) throw InvalidOperationError(Name() + " does not contain CNXD voxel data.");
    return VoxDataCodec::Decode(encodedData);
}

VoxelGrid VoxModelAsset::AcquireSharedData()
{
    // Unpacking can throw, and does so before the user is counted.
    if (!sharedData.IsCreated()) sharedData = CreateData();
    sharedDataUsers++;
    return sharedData;
}

Task<SharedVoxelData> VoxModelAsset::ShareDataAsync()
{
    if (!sharedMeshes.Render)
    {
        if (preparation.IsDone()) preparation = Prepare();
        const Prepared prepared = co_await preparation;
        preparation = {};
        // Several waiters may come back with the same result, and `AcquireSharedData` may have
        // unpacked a grid during the wait. What is there already stays, as it may be in use.
        if (!sharedMeshes.Render) sharedMeshes = prepared.Meshes;
        if (!sharedData.IsCreated()) sharedData = prepared.Grid;
    }
    co_return SharedVoxelData(std::static_pointer_cast<VoxModelAsset>(shared_from_this()));
}

Task<VoxModelAsset::Prepared> VoxModelAsset::Prepare()
{
    if (!HasData()) throw InvalidOperationError(Name() + " does not contain CNXD voxel data.");
    const auto result = std::make_shared<PrepareModelJob::Result>();
    // The job gets its own copy of the encoded bytes and shares `result`, which so lives until
    // both are done with it.
    const JobHandle prepared = Jobs::Schedule(PrepareModelJob{encodedData, result});
    co_await JobLatency::WaitAsync(prepared);
    prepared.Complete();
    co_return Prepared{result->Grid,
                       {std::make_shared<Mesh>(Name(), result->Render),
                        std::make_shared<Mesh>(Name() + " collider", result->Collider)}};
}

void VoxModelAsset::ReleaseSharedData()
{
    // Unloading has set the count to 0 already, so a late release would otherwise run into the
    // exception below.
    if (isUnloaded) return;
    if (sharedDataUsers < 1) throw InvalidOperationError(Name() + " has no shared voxel data user to release.");
    if (--sharedDataUsers == 0) DisposeSharedData();
}

void VoxModelAsset::DisposeSharedData()
{
    sharedDataUsers = 0;
    sharedData = {};
    // The meshes go with the grid: `ShareDataAsync` looks only at `sharedMeshes.Render` and would
    // skip the preparation if that stayed.
    sharedMeshes = {};
}

void VoxModelAsset::OnUnloaded()
{
    DisposeSharedData();
    isUnloaded = true;
}

} // namespace Cindrel
