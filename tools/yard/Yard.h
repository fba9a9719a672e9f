#pragma once

#include "engine/async/Task.h"
#include "engine/core/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "voxels/VoxelsContainer.h"

#include <memory>
#include <vector>

/// The scene with its voxel objects, and balls that fall on them.
class Yard
{
public:
    explicit Yard(const Engine::Scene& scene);

    /// All objects are there and seen.
    Engine::Task<> Ready() const;

    const std::vector<Engine::Ref<Cindrel::VoxelsContainer>>& Objects() const { return objects; }

    /// Of the camera.
    Engine::Transform& Eye() const;

    void ThrowBall(Engine::Vec3 from, Engine::Vec3 velocity);

    /// Somewhere, from above.
    void DropBall() { ThrowBall(AnyPlace(), {}); }

    /// Above the land.
    static Engine::Vec3 AnyPlace();

    void PrintObjects() const;
    void PrintBalls() const;

private:
    Engine::Scene scene;
    std::vector<Engine::Ref<Cindrel::VoxelsContainer>> objects;
    std::vector<Engine::Ref<Engine::RigidBody>> balls;
    std::shared_ptr<Engine::Mesh> ballMesh;
};
