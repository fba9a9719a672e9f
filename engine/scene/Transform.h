#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine
{

/// What stays as it was when an object gets another parent.
enum class Keeping
{
    World,
    Local
};

/// Where an object is: position, rotation and scale below its parent, and the place in the tree. Each object has
/// exactly one. World values are computed when somebody asks.
class Transform : public Component
{
public:
    Vec3 LocalPosition() const { return localPosition; }

    Quaternion LocalRotation() const { return localRotation; }

    Vec3 LocalScale() const { return localScale; }

    void SetLocalPosition(Vec3 value);
    void SetLocalRotation(Quaternion value);
    void SetLocalScale(Vec3 value);

    Vec3 Position() const { return World().Matrix[3].XYZ(); }

    Quaternion Rotation() const { return World().Rotation; }

    /// The scale in the world along the object's own axes; mirrored axes are negative. Only an estimate where a parent
    /// is scaled unevenly and this object is turned against it.
    Vec3 LossyScale() const;

    void SetPosition(Vec3 value);
    void SetRotation(Quaternion value);
    void SetPose(Vec3 position, Quaternion rotation);

    Vec3 Right() const { return Rotation() * Axis::Right; }

    Vec3 Up() const { return Rotation() * Axis::Up; }

    Vec3 Forward() const { return Rotation() * Axis::Forward; }

    const Matrix4& LocalToWorld() const { return World().Matrix; }

    Matrix4 WorldToLocal() const { return Inverse(LocalToWorld()); }

    /// Points follow position, rotation and scale; vectors follow rotation and scale; directions turn only.
    Vec3 ToWorldPoint(Vec3 local) const { return TransformPoint(LocalToWorld(), local); }

    Vec3 ToWorldVector(Vec3 local) const { return TransformDirection(LocalToWorld(), local); }

    Vec3 ToWorldDirection(Vec3 local) const { return Rotation() * local; }

    /// Along an axis that is scaled to nothing, everything is at 0.
    Vec3 ToLocalPoint(Vec3 world) const;
    Vec3 ToLocalVector(Vec3 world) const;

    Vec3 ToLocalDirection(Vec3 world) const { return Inverse(Rotation()) * world; }

    /// Differs from the last answer when the object has moved, turned or changed its size in the world since then.
    std::uint32_t Version() const { return World().Version; }

    /// Null at the top of a scene.
    Transform* Parent() const;

    /// Moves the object with all below it to the end of the new parent's children, or of its scene's top objects.
    /// Throws ObjectDisposedError when the new parent is gone.
    void SetParent(Transform* parent, Keeping keeping = Keeping::World);

    /// The place among the parent's children, or among the scene's top objects. What is beyond the end is the end.
    int SiblingIndex() const;
    void SetSiblingIndex(int index);

    int ChildCount() const;
    Transform& Child(int index) const;

    /// A copy: they may be moved while it is walked.
    std::vector<Transform*> Children() const;

    /// The object at a path of names, "Turret/Barrel", inactive ones included; ".." climbs. Null when there is none.
    Transform* Find(std::string_view path) const;

    /// Somewhere below the other one.
    bool IsBelow(const Transform& other) const;

    static void Mark(Marks<Transform>& marks);

protected:
    /// For kinds that take their place from their parent: this one is new on its object, or has another parent. What
    /// `keeping` names is as it should be.
    virtual void OnPlaced(Keeping) {}

    /// Takes over the place below the parent, with all from which it is measured.
    virtual void CopyLocal(const Transform& from);

private:
    friend class SceneObject;
    friend class TreeCopy;

    struct WorldPlace
    {
        Matrix4 Matrix;
        Quaternion Rotation;
        Vec3 Mirror{1, 1, 1}; // the signs of all scales down to here
        std::uint32_t Version = 0;
    };

    const WorldPlace& World() const
    {
        if (isStale) UpdateWorld();
        return world;
    }

    void UpdateWorld() const;
    void Changed();
    Vec3 ScaleFor(const std::array<Vec3, 3>& sides) const;

    Vec3 localPosition;
    Quaternion localRotation;
    Vec3 localScale{1, 1, 1};
    mutable WorldPlace world;
    mutable bool isStale = true; // then everything below is stale too

    BOOST_DESCRIBE_CLASS(Transform, (Component), (), (), (localPosition, localRotation, localScale))
};

} // namespace Engine
