#pragma once

#include "voxels/damage/DestructionEffects.h"
#include "voxels/grid/VoxelAnchors.h"
#include "voxels/mesh/MeshRebuildPublication.h"

#include <vector>

namespace Cindrel
{

/// Shows what a batch has done: new meshes, colliders, objects that go whole, and effects, all in one moment. When
/// anything can't be ready, nothing is shown but the plain new meshes, so that no hole stays hidden.
class DestructionPublicationTransaction : public Engine::Living
{
public:
    DestructionPublicationTransaction(std::shared_ptr<IDamageGroup> group, std::shared_ptr<DestructionEffects> effects,
                                      std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks);

    /// True when everything was published. Failures are logged.
    Engine::Task<bool> Execute();

private:
    struct SourceMesh
    {
        ChangedObject Changed;
        MeshRebuildPublication Publication;

        /// Cancels the mesh of an object that is gone.
        bool IsAvailable() const;
    };

    void Stage();
    Engine::Task<bool> IsReady();
    bool Publish();
    bool IsValid() const;
    void CommitDetaches() const;
    bool PublishMeshes() const;
    void Cancel(bool marksEffectsFailed);
    Engine::Task<> ShowHoles() const;

    std::shared_ptr<IDamageGroup> group;
    std::shared_ptr<DestructionEffects> effects;
    std::shared_ptr<VoxelObserverCallbackQueue> observerCallbacks;
    std::vector<SourceMesh> meshes;
    bool hasCommitted = false; // something may be visible already
};

} // namespace Cindrel
