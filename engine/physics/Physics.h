#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/physics/PhysicsSettings.h"
#include "engine/scene/LayerMask.h"

#include <limits>
#include <memory>
#include <optional>
#include <vector>

namespace Engine
{

class Collider;
class PhysicsWorld;
class RigidBody;

enum class Triggers
{
    Ignore,
    Include,
    Only
};

struct LookFor
{
    LayerMask Layers = LayerMask::All();
    Triggers Triggers = Engine::Triggers::Ignore;
};

struct Hit
{
    Ref<Collider> Collider;
    Ref<RigidBody> Body; // empty: the collider stands still
    float Distance = 0;
    Vec3 Point, Normal;
};

/// The way that frees one collider from another.
struct Separation
{
    Vec3 Direction;
    float Depth = 0;
};

/// The solid world: lookups, and what holds for all bodies. Lists are the caller's; they are emptied and keep their
/// memory. A sweep that starts in touch reports distance 0 when it moves into the surface, and nothing when it moves
/// along it or away. Rays don't see the box, ball or hull they start in, and meshes are solid from outside only.
class Physics
{
public:
    static constexpr float ContactOffset = 0.01f; // colliders touch when their gap is smaller
    static constexpr float Unlimited = std::numeric_limits<float>::infinity();

    static Physics& Current();

    Physics();
    ~Physics();

    Vec3 Gravity() const;
    bool LayersMeet(int a, int b) const;
    LayerMask LayersMet(int layer) const; // all that don't pass through this one
    void SetSettings(std::shared_ptr<PhysicsSettings> value);

    /// The nearest hit. The direction needs no length.
    std::optional<Hit> RayCast(Vec3 from, Vec3 direction, float distance = Unlimited, const LookFor& what = {}) const;
    std::optional<Hit> SphereCast(Vec3 center, float radius, Vec3 direction, float distance = Unlimited,
                                  const LookFor& what = {}) const;

    /// One hit for each collider, nearest first.
    void RayCastAll(Vec3 from, Vec3 direction, float distance, const LookFor& what, std::vector<Hit>& hits) const;
    void SphereCastAll(Vec3 center, float radius, Vec3 direction, float distance, const LookFor& what,
                       std::vector<Hit>& hits) const;
    void BoxCastAll(Vec3 center, Vec3 halfSize, Quaternion rotation, Vec3 direction, float distance,
                    const LookFor& what, std::vector<Hit>& hits) const;

    void OverlapSphere(Vec3 center, float radius, const LookFor& what, std::vector<Ref<Collider>>& found) const;
    void OverlapBox(Vec3 center, Vec3 halfSize, Quaternion rotation, const LookFor& what,
                    std::vector<Ref<Collider>>& found) const;

    /// Both colliders as if they stood at the given poses; nothing when they are apart, or when one is a concave mesh.
    std::optional<Separation> Overlap(const Collider& a, const Pose& aPose, const Collider& b, const Pose& bPose) const;

    /// Lets two colliders pass through each other until it is switched back or one of them is destroyed. Lookups don't
    /// care.
    void Ignore(Collider& a, Collider& b, bool ignore = true);
    bool IsIgnored(const Collider& a, const Collider& b) const;

private:
    friend class BoxCollider;
    friend class Collider;
    friend class MeshCollider;
    friend class PhysicsWorld;
    friend class SphereCollider;
    friend class RigidBody;

    std::unique_ptr<PhysicsWorld> world;
};

} // namespace Engine
