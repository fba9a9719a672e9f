/*
 * Makes the voxel components, assets and effect definitions known to the engine's type registry,
 * and the voxel model format to its assets. Both functions only fill the object they are given and
 * keep no state of their own.
 */
#include "voxels/VoxelTypes.h"

#include "engine/data/Assets.h"
#include "engine/data/TypeRegistry.h"
#include "voxels/DestructibleVoxels.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/attachments/VoxelAttachmentGraph.h"
#include "voxels/attachments/VoxelsAttachment.h"
#include "voxels/effects/ParticleDestructionEffect.h"
#include "voxels/effects/PersistentDestructibleEffect.h"
#include "voxels/effects/PhysicalFragmentsEffect.h"
#include "voxels/effects/VoxelScatterProfileDefinition.h"

namespace Cindrel
{

using namespace Engine;

namespace
{

// For definitions that can judge their own values: the type is added together with its FindFault
// as the check. A Definition without a FindFault doesn't compile here, so such types are added
// directly.
template <class Definition>
void AddEffect(TypeRegistry& types)
{
    types.Add<Definition>().Check(&Definition::FindFault);
}

} // namespace

void RegisterVoxelTypes(TypeRegistry& types)
{
    types.Add<VoxModelAsset>();
    types.Add<VoxelsContainer>();
    types.Add<DestructibleVoxels>();
    types.Add<VoxelAttachmentGraph>();
    types.Add<VoxelsAttachment>();

    types.Add<VoxelParticlesSystem>();
    types.Add<PooledVoxelFragment>();
    types.Add<PersistentVoxelFragment>();
    types.Add<VoxelScatterProfileDefinition>();
    types.Add<PhysicalFragmentMotionProfileDefinition>();
    AddEffect<ParticleDestructionEffectDefinition>(types);
    AddEffect<FixedSizeParticleDestructionEffectDefinition>(types);
    AddEffect<RandomConnectedPhysicalFragmentsEffectDefinition>(types);
    AddEffect<WholeBatchPhysicalFragmentsEffectDefinition>(types);
    AddEffect<PersistentDestructibleWholeBatchEffectDefinition>(types);
}

void AddVoxelDecoders(Assets& assets)
{
    // The decoder is chosen by file extension, so the text must match that of the built files, dot
    // included.
    assets.AddDecoder<VoxModelAsset>(".voxels", &VoxModelAsset::FromFile);
}

} // namespace Cindrel
