#pragma once

#include "engine/async/Task.h"
#include "engine/core/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Scene.h"
#include "voxels/VoxelsContainer.h"

#include <memory>
#include <vector>

/// Voxel objects under balls and shots.
class Yard
{
public:
    explicit Yard(const Engine::Scene& scene);

    /// All objects are there and seen.
    Engine::Task<> Ready() const;

    /// Once in each frame: now and then a ball falls, and a hole opens somewhere.
    void Act();

    void PrintObjects() const;
    void PrintBalls() const;

private:
    void DropBall();
    void Carve(Cindrel::VoxelsContainer& object);

    Engine::Scene scene;
    std::vector<Engine::Ref<Cindrel::VoxelsContainer>> objects;
    std::vector<Engine::Ref<Engine::RigidBody>> balls;
    std::shared_ptr<Engine::Mesh> ballMesh;
    int frame = 0, holes = 0, removed = 0;
};
