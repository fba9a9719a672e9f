#pragma once

#include "engine/async/Task.h"
#include "engine/data/Asset.h"
#include "voxels/grid/SharedVoxelData.h"
#include "voxels/grid/VoxDataCodec.h"
#include "voxels/mesh/GeneratedMeshes.h"

#include <memory>
#include <string>

namespace Engine
{
class Material;
}

namespace Cindrel
{

/// A voxel model as it was built: its cells in stored form, and what is known of them without unpacking. All objects
/// that show it share one grid and one mesh until they change:
///
///     SharedVoxelData shared = co_await model.ShareDataAsync();    // and its ImportedMesh is there, too
class VoxModelAsset : public Engine::Asset
{
public:
    using Asset::Asset;

    int SizeX() const { return sizeX; }

    int SizeY() const { return sizeY; }

    int SizeZ() const { return sizeZ; }

    int DataLength() const { return dataLength; }

    /// Solid cells.
    int VoxelCount() const { return voxelCount; }

    /// Of the sizes and of which cells are solid, whatever their colours. Never 0 or 1.
    std::int64_t OccupancyHash() const { return occupancyHash; }

    /// Where the grid begins in the model that it was taken from.
    Engine::IVec3 DataOrigin() const { return dataOrigin; }

    VoxDataCompression Compression() const { return compression; }

    // Ids in that model's scene; -1 where it comes from none.
    int SourceTransformNodeId() const { return sourceTransformNodeId; }

    int SourceShapeNodeId() const { return sourceShapeNodeId; }

    int SourceModelDefinitionId() const { return sourceModelDefinitionId; }

    int SourceReferenceIndex() const { return sourceReferenceIndex; }

    const std::string& EncodedData() const { return encodedData; }

    int EncodedDataLength() const { return static_cast<int>(encodedData.size()); }

    bool HasData() const { return !encodedData.empty(); }

    // For whoever builds models:
    void SetData(const VoxelGrid& grid, VoxDataCompression compression);

    void SetSourceIds(int transformNodeId, int shapeNodeId, int modelDefinitionId, int referenceIndex);

    void SetDataOrigin(Engine::IVec3 origin) { dataOrigin = origin; }

    void SetImportedMesh(std::shared_ptr<Engine::Mesh> mesh) { importedMesh = std::move(mesh); }

    void SetImportedMaterial(std::shared_ptr<Engine::Material> material) { importedMaterial = std::move(material); }

    /// A file holds one line of JSON with the numbers above, and then the encoded data. Damaged data is found when it
    /// is unpacked.
    std::string ToFile() const;
    static std::shared_ptr<VoxModelAsset> FromFile(std::string name, std::string content);

    /// The mesh that came with the model, or the one that was made with the shared grid and goes with it.
    const std::shared_ptr<Engine::Mesh>& ImportedMesh() const
    {
        return importedMesh ? importedMesh : sharedMeshes.Render;
    }

    const std::shared_ptr<Engine::Material>& ImportedMaterial() const { return importedMaterial; }

    /// The mesh to collide with when this is what the object shows, or null.
    std::shared_ptr<Engine::Mesh> ColliderOf(const std::shared_ptr<Engine::Mesh>& shown) const;

    /// A grid of the caller's own. Throws for a model without data, and for damaged data.
    VoxelGrid CreateData() const;

    /// The grid that all users share and nobody writes, unpacked for the first one. Each call wants one release.
    VoxelGrid AcquireSharedData();

    /// One use, with everything unpacked, meshed and made solid beside the frame, once for all who ask.
    Engine::Task<SharedVoxelData> ShareDataAsync();

    /// The last user's release frees the grid. Users that are late, after the model was unloaded, do no harm.
    void ReleaseSharedData();

    /// Lets go of the grid, whoever still uses it.
    void DisposeSharedData();

    bool HasSharedData() const { return sharedData.IsCreated(); }

    int SharedDataUsers() const { return sharedDataUsers; }

    void OnUnloaded() override;

private:
    struct Prepared
    {
        VoxelGrid Grid;
        GeneratedMeshes Meshes;
    };

    Engine::Task<Prepared> Prepare();

    std::string encodedData; // VoxDataCodec
    int sizeX = 0, sizeY = 0, sizeZ = 0;
    int dataLength = 0;
    int voxelCount = 0;
    std::int64_t occupancyHash = 0;
    Engine::IVec3 dataOrigin;
    VoxDataCompression compression = VoxDataCompression::None;
    int sourceTransformNodeId = -1, sourceShapeNodeId = -1, sourceModelDefinitionId = -1, sourceReferenceIndex = -1;
    std::shared_ptr<Engine::Mesh> importedMesh;
    std::shared_ptr<Engine::Material> importedMaterial;

    VoxelGrid sharedData;
    GeneratedMeshes sharedMeshes;
    int sharedDataUsers = 0;
    Engine::Task<Prepared> preparation;
    bool isUnloaded = false;

    BOOST_DESCRIBE_CLASS(VoxModelAsset, (Asset), (), (),
                         (sizeX, sizeY, sizeZ, dataLength, voxelCount, occupancyHash, dataOrigin, compression,
                          sourceTransformNodeId, sourceShapeNodeId, sourceModelDefinitionId, sourceReferenceIndex))
};

} // namespace Cindrel
