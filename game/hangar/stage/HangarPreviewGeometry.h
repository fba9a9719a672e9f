#pragma once

#include "engine/render/MeshRenderer.h"
#include "game/combat/entities/GameEntityConfig.h"
#include "voxels/grid/SharedVoxelData.h"

namespace KV
{

/// What one sees of a kind of vehicle: the renderers of its template, with their models unpacked and meshed. Copies
/// share meshes and materials, and need this no more once they are made.
class HangarPreviewGeometry
{
public:
    /// Null, with an error in the log, when there is none.
    static Task<std::shared_ptr<const HangarPreviewGeometry>> LoadAsync(std::shared_ptr<VehicleConfig> vehicle);

    /// A copy below the parent, at its place.
    SceneObject& CreateInstance(SceneObject& parent) const;

private:
    Template<GameEntityScope> model;
    std::vector<MeshRenderer*> renderers; // parts of the template
    std::vector<Cindrel::SharedVoxelData> models;
};

} // namespace KV
