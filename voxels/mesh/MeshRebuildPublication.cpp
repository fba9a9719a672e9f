/*
 * Passes the questions and orders of a publication on to the StagedMesh that its copies share: the
 * phase there decides the answer, and its Publisher does the work. Without a staged mesh, the
 * answers are those of a cancelled one.
 */
#include "voxels/mesh/MeshRebuildPublication.h"

#include "engine/core/Errors.h"
#include "voxels/mesh/VoxelMeshPublisher.h"

namespace Cindrel
{

using namespace Engine;
using Phase = StagedMesh::PublicationPhase;

Task<bool> MeshRebuildPublication::Readiness() const
{
    return staged ? staged->Readiness.GetTask() : Task<bool>(false);
}

bool MeshRebuildPublication::ValidateCanPublish() const
{
    switch (staged ? staged->Phase : Phase::Cancelled)
    {
    case Phase::Pending:
        throw InvalidOperationError("A staged mesh cannot be published before its readiness receipt completes.");
    case Phase::Failed:
        throw InvalidOperationError("Staged mesh generation failed.", staged->Failure);
    case Phase::Ready:
        return staged->Publisher->CanPublish(*staged);
    case Phase::Published:
        return true;
    case Phase::Cancelled:
        break;
    }
    return false;
}

bool MeshRebuildPublication::Publish() const
{
    if (!ValidateCanPublish()) return false;
    // A mesh that is already published gets here as well and is left alone, so publishing twice,
    // or through a copy, still answers true.
    if (staged->Phase == Phase::Ready) staged->Publisher->Publish(*staged);
    return true;
}

void MeshRebuildPublication::Cancel() const
{
    if (staged && staged->Publisher) staged->Publisher->Cancel(*staged);
}

} // namespace Cindrel
