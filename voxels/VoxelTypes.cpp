#include "voxels/VoxelTypes.h"

#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"
#include "voxels/attachments/VoxelsAttachment.h"

namespace Cindrel
{

using namespace Engine;

void RegisterVoxelTypes(TypeRegistry& types)
{
    types.Add<VoxModelAsset>();
    types.Add<VoxelsContainer>();
    types.Add<DestructibleVoxels>();
    types.Add<VoxelAttachmentGraph>();
    types.Add<VoxelsAttachment>();
}

void AddVoxelDecoders(Assets& assets)
{
    assets.AddDecoder<VoxModelAsset>(".voxels", &VoxModelAsset::FromFile);
}

} // namespace Cindrel
