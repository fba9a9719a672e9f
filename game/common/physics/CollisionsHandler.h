#pragma once

#include "engine/core/Event.h"
#include "engine/physics/Contact.h"
#include "engine/scene/Component.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Tells code elsewhere what the colliders of its object, or of its body, touch.
class CollisionsHandler : public Component, public IContactListener
{
public:
    Event<Contact> CollisionEntered, CollisionStayed, CollisionExited;

    /// A touch that another component has passed on, with the object that it is about.
    Event<Ref<SceneObject>, Contact> CollisionMessageReceived;

    /// The last news was a touch. This is no count: the end of any touch clears it, even while others last.
    bool IsColliding() const { return isColliding; }

    void OnCollisionMessage(const Ref<SceneObject>& messageObject, const Contact& collision);

    void OnContactEnter(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;
    void OnContactExit(const Contact& contact) override;

private:
    bool isColliding = false;

    BOOST_DESCRIBE_CLASS(CollisionsHandler, (Component), (), (), ())
};

} // namespace KV
