/*
 * Shows a template as bare meshes. The constructor makes the template inactive in the stage's
 * scene, meshes its voxel containers anew, gives each mesh to an object of its own and destroys
 * the template again. Those objects stay until the destructor removes them, so the stage must
 * outlive the look.
 */
#pragma once

#include "engine/data/Assets.h"
#include "engine/scene/Template.h"
#include "tools/gallery/Stage.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/mesh/VoxelMeshGenerationPipeline.h"

namespace Gallery
{

/// What one sees of a template, without the life in it: its voxel models where they stand.
class TemplateLook
{
public:
    TemplateLook(Stage& stage, const std::string& path)
    {
        const Ref<SceneObject> model =
            Instantiate(Assets::Current().Load<SceneObject>(path), {.Active = false, .In = stage.scene});
        std::vector<Ref<Cindrel::VoxelsContainer>> containers;
        model->GetAllInChildren<Cindrel::VoxelsContainer>(containers, Inactive::Include);
        for (const auto& container : containers)
        {
            if (!container->Asset()) continue;
            const auto mesh =
                Cindrel::VoxelMeshGenerationPipeline::GenerateMesh(container->Asset()->CreateData(), {}, false);
            // Position, rotation and whole scale in the world, as the piece has to stand there
            // without the template's parents.
            const Transform& place = container->GetTransform();
            SceneObject& piece = stage.AddMesh(container->Object().Name(), mesh);
            piece.GetTransform().SetPose(place.Position(), place.Rotation());
            piece.GetTransform().SetLocalScale(place.LossyScale());
            pieces.push_back(piece);
            // Each quad has four vertices of its own.
            quads += mesh->Data()->VertexCount() / 4;
        }
        Destroy(*model);
    }

    ~TemplateLook()
    {
        for (const Ref<SceneObject>& piece : pieces)
            Destroy(*piece);
    }

    // A copy would destroy the same pieces a second time.
    TemplateLook(const TemplateLook&) = delete;
    TemplateLook& operator=(const TemplateLook&) = delete;

    /// Of all that one sees.
    Box Size() const
    {
        // Stays so if no container had a model.
        Box size = Box::Nothing();
        for (const Ref<SceneObject>& piece : pieces)
            size.Encapsulate(piece->Get<MeshRenderer>()->WorldBounds());
        return size;
    }

    int Quads() const { return quads; }

private:
    std::vector<Ref<SceneObject>> pieces;
    int quads = 0;
};

} // namespace Gallery
