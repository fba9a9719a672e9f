/*
 * Runs an application with a scene in which tests make voxel objects, change their cells and check
 * the meshes that come of it. Make goes through MakeAsleep, so an object gets its model before it
 * is switched on. Loading and meshing then go on over the frames that Run steps through. The
 * checks build a new mesh from the cells and compare it byte by byte with the one in use.
 */
#pragma once

#include "engine/host/Application.h"
#include "engine/physics/MeshCollider.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "tests/voxels/TestGrids.h"
#include "voxels/VoxModelAsset.h"
#include "voxels/VoxelsContainer.h"
#include "voxels/mesh/VoxelMeshGenerationJob.h"

/// An application with voxel objects in it.
struct VoxelWorld
{
    // Has to stand before scene, since members are initialized in order and the active scene is
    // asked for right after.
    Engine::Application application;
    Engine::Scene scene = Engine::Scenes::Current().Active();

    void Run(int frames)
    {
        for (int i = 0; i < frames; i++)
            application.Step(0.02);
    }

    static std::shared_ptr<Cindrel::VoxModelAsset> MakeModel(const Cindrel::VoxelGrid& grid)
    {
        auto model = std::make_shared<Cindrel::VoxModelAsset>("Model");
        model->SetData(grid, Cindrel::VoxDataCompression::GZip);
        return model;
    }

    /// Inactive, as pools have them.
    Cindrel::VoxelsContainer& MakeAsleep()
    {
        Engine::SceneObject& object = scene.Create("Wall");
        // Switched off before the container is added, so that it doesn't start without a model.
        object.SetActive(false);
        return object.Add<Cindrel::VoxelsContainer>();
    }

    Cindrel::VoxelsContainer& Make(std::shared_ptr<Cindrel::VoxModelAsset> model)
    {
        Cindrel::VoxelsContainer& container = MakeAsleep();
        container.SetAsset(std::move(model));
        container.Object().SetActive(true);
        return container;
    }

    /// Clears a box as damage would.
    static void Clear(Cindrel::VoxelsContainer& container, Engine::IVec3 min, Engine::IVec3 max)
    {
        // Jobs may still be reading the cells, so they are waited for before the first write.
        container.CompleteVoxelDataReadDependencies();
        for (int z = min.z; z <= max.z; z++)
            for (int y = min.y; y <= max.y; y++)
                for (int x = min.x; x <= max.x; x++)
                    container.Data(x, y, z) = 0;
        container.MarkVoxelDataMutated(min, max);
    }

    static const Engine::Mesh* Shown(const Cindrel::VoxelsContainer& container)
    {
        return container.MeshFilter().Mesh.get();
    }

    static const Engine::Mesh* Solid(const Cindrel::VoxelsContainer& container)
    {
        return container.Get<Engine::MeshCollider>()->GetMesh().get();
    }

    /// Whether a mesh is exactly what the cells look like. Without any there can be none.
    static bool Fits(const Engine::Mesh* mesh, const Cindrel::VoxelGrid& grid, bool collider)
    {
        // Having no mesh is right just when all cells are 0, which a grid without cells meets too.
        if (!mesh || mesh->IsEmpty()) return std::ranges::count(grid.NativeArray, 0u) == grid.NativeArray.Length();
        if (!grid.IsCreated()) return false;
        const auto fresh = std::make_shared<Engine::MeshData>();
        Cindrel::VoxelMeshGenerationJob{grid, fresh, collider}.Execute();
        // Equal bytes mean the same order of vertices, too, so the job has to give the same result
        // for the same cells.
        return std::ranges::equal(fresh->VertexBytes(), mesh->Data()->VertexBytes()) &&
               std::ranges::equal(fresh->IndexBytes(), mesh->Data()->IndexBytes());
    }

    static bool ShowsItsCells(const Cindrel::VoxelsContainer& container)
    {
        return Fits(Shown(container), container.Data, false) && Fits(Solid(container), container.Data, true);
    }
};
