#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Ref.h"
#include "engine/jobs/Jobs.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/render/Mesh.h"

#include <cstdint>
#include <memory>

namespace Cindrel
{

/// How solid a voxel object is.
enum class VoxelColliderGenerationMode
{
    None,
    Mesh,
    BoundingBox
};

BOOST_DESCRIBE_ENUM(VoxelColliderGenerationMode, None, Mesh, BoundingBox)

/// Keeps the collider of a voxel object in step with the mesh that it shows.
class VoxelCollider : public Engine::Living
{
public:
    /// How long changes that aren't urgent wait for others to come, in unscaled seconds.
    static constexpr double ColliderUpdateCooldown = 0.2;

    /// Takes the object's collider, or adds one. Without `bakesInJobs` solid forms are worked out on the spot.
    VoxelCollider(Engine::SceneObject& object, VoxelColliderGenerationMode mode, bool bakesInJobs);

    /// Wants a mesh of its own, without colours.
    bool UsesMesh() const { return mode == VoxelColliderGenerationMode::Mesh; }

    /// Works out the solid form of mesh data in a job, once that before it is done.
    Engine::JobHandle Bake(std::shared_ptr<const Engine::MeshData> data, const Engine::JobHandle& after = {}) const;

    /// Works out the solid form of a mesh beside the frame, so that Follow costs nothing.
    Engine::Task<> Prepare(std::shared_ptr<Engine::Mesh> mesh, Engine::Token token);

    /// Takes the form of this mesh; none, or an empty one, isn't solid. Unless it is urgent, a mesh has to wait for the
    /// cooldown, and only the last one counts.
    void Follow(std::shared_ptr<Engine::Mesh> mesh, bool isUrgent);

private:
    Engine::Task<> FollowLater();
    Engine::Task<> FollowOnce();
    void Assign(const std::shared_ptr<Engine::Mesh>& mesh);

    const VoxelColliderGenerationMode mode;
    const bool bakesInJobs;
    Engine::Ref<Engine::BoxCollider> boxCollider;
    Engine::Ref<Engine::MeshCollider> meshCollider;

    std::shared_ptr<Engine::Mesh> followed;
    std::uint32_t colliderUpdateVersion = 0; // grows when something newer sets the collider
    bool isUpdateRequested = false, isUpdating = false;
};

} // namespace Cindrel
