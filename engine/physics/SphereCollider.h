#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// Its radius follows the largest factor of the object's scale.
class SphereCollider : public Collider
{
public:
    void SetCenter(Vec3 value);
    void SetRadius(float value);

    static void Mark(Marks<SphereCollider>& marks);

protected:
    std::unique_ptr<btCollisionShape> MakeShape(Vec3 scale, bool moves, Vec3& center) const override;

private:
    Vec3 center{0};
    float radius = 0.5f;

    BOOST_DESCRIBE_CLASS(SphereCollider, (Collider), (), (), (center, radius))
};

} // namespace Engine
