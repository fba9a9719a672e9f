/*
 * Describes a collider by the centre and size of a box, both before the object's scale, which
 * MakeShape applies.
 */
#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// A box along its object's axes.
class BoxCollider : public Collider
{
public:
    Vec3 Center() const { return center; }

    Vec3 Size() const { return size; }

    void SetCenter(Vec3 value);
    void SetSize(Vec3 value);

protected:
    // Writes the scaled centre to `center`; null when a side is 0.
    std::unique_ptr<btCollisionShape> MakeShape(Vec3 scale, bool moves, Vec3& center) const override;

private:
    Vec3 center{0}, size{1};

    BOOST_DESCRIBE_CLASS(BoxCollider, (Collider), (), (), (center, size))
};

} // namespace Engine
