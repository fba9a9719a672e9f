#pragma once

#include "engine/async/Task.h"

#include <memory>

namespace Cindrel
{

struct StagedMesh;

/// The next mesh of a voxel object, or its removal, made ready and held back until its owner wants to see it:
///
///     MeshRebuildPublication mesh = container.StageMeshRebuild(false);
///     if (co_await mesh.Readiness() && mesh.ValidateCanPublish()) mesh.Publish();
///
/// Copies are the same publication. An empty one comes from an object that has no use for a mesh any more, and behaves
/// like a cancelled one.
class MeshRebuildPublication
{
public:
    MeshRebuildPublication() = default;

    explicit MeshRebuildPublication(std::shared_ptr<StagedMesh> staged) : staged(std::move(staged)) {}

    bool IsCreated() const { return staged != nullptr; }

    /// True once it can be published, false when it was cancelled. Fails when the mesh couldn't be made.
    Engine::Task<bool> Readiness() const;

    /// False once the mesh has become worthless. Throws before it is ready, and after a failure.
    bool ValidateCanPublish() const;

    /// Shows the mesh. Others that were staged for the same one count as published with it. Answers and throws as
    /// above.
    bool Publish() const;

    void Cancel() const;

private:
    std::shared_ptr<StagedMesh> staged;
};

} // namespace Cindrel
