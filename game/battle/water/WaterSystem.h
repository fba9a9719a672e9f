#pragma once

#include "engine/core/AnimationCurve.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "game/battle/water/WaterBody.h"
#include "game/common/pooling/PoolableParticles.h"

#include <vector>

namespace KV
{

/// Water: a trigger whose surface is the plane through its object, across its up axis. Each body that comes in gets a
/// WaterBody, and stays in the water until its last collider has left.
class WaterSystem : public Component, public ITriggerListener
{
public:
    void OnTriggerEnter(Collider& other) override { Register(other); }

    void OnTriggerStay(Collider& other) override { Register(other); }

    void OnTriggerExit(Collider& other) override;
    void OnCreated() override;
    void OnDisabled() override;

private:
    struct WaterContact
    {
        Ref<WaterBody> Body;
        std::vector<Ref<Collider>> Colliders; // those inside
        Subscription Exit;
    };

    void Register(Collider& other);
    WaterContact* FindContact(RigidBody& body);
    void RemoveContact(const Ref<RigidBody>& body);
    bool StillTouches(const Collider& other) const;
    Vec3 GetSurfacePoint(const Collider& other) const;
    static void DropStaleColliders(WaterContact& contact, const RigidBody& body);

    std::shared_ptr<PoolableParticles> splashParticles;         // a template
    AnimationCurve moveSpeedDrag = AnimationCurve::Constant(1); // damping over the speed with which a body comes in
    float rotationDrag = 1;

    std::vector<std::pair<Ref<RigidBody>, WaterContact>> contacts;

    BOOST_DESCRIBE_CLASS(WaterSystem, (Component), (), (), (splashParticles, moveSpeedDrag, rotationDrag))
};

} // namespace KV
