#pragma once

#include "engine/core/Math.h"
#include "engine/data/Marks.h"
#include "engine/physics/PhysicsMaterial.h"
#include "engine/scene/Component.h"

#include <memory>

class btCollisionShape;

namespace Engine
{

class RigidBody;
struct ColliderState;

/// Makes an object solid, or a place that notices who comes. It belongs to the nearest body upwards, its own object
/// first; without one it stands still. Every change counts at once, for lookups too. Sizes follow the object's scale.
class Collider : public Component
{
public:
    bool IsTrigger() const { return isTrigger; }

    void SetTrigger(bool value);

    /// None: friction 0.6, no bounce.
    const std::shared_ptr<PhysicsMaterial>& Material() const { return material; }

    void SetMaterial(std::shared_ptr<PhysicsMaterial> value);

    Ref<RigidBody> Body() const;

    /// Along the world's axes; empty at the object's place while there is no shape.
    Box Bounds() const;

    /// The point itself when it lies inside. Meshes: the nearest one on the surface.
    Vec3 ClosestPoint(Vec3 point) const;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnParentChanged() override;

protected:
    Collider();
    ~Collider() override;

    /// A new shape of the present size, and its place in the object's unscaled space; null when there is none.
    virtual std::unique_ptr<btCollisionShape> MakeShape(Vec3 scale, bool moves, Vec3& center) const = 0;

    /// To call after a change of anything that MakeShape reads.
    void ShapeChanged();

private:
    friend class PhysicsWorld;

    bool isTrigger = false;
    std::shared_ptr<PhysicsMaterial> material;
    std::unique_ptr<ColliderState> state;

    BOOST_DESCRIBE_CLASS(Collider, (Component), (), (), (isTrigger, material))
};

} // namespace Engine
