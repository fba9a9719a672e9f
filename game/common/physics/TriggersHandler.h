#pragma once

#include "engine/core/Event.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Tells code elsewhere who comes into the triggers of its object or body, and who leaves.
class TriggersHandler : public Component, public ITriggerListener
{
public:
    Event<Ref<Collider>> TriggerEntered, TriggerStayed, TriggerExited;

    /// The last news was somebody inside. This is no count: whoever leaves clears it, even while others stay.
    bool IsColliding() const { return isColliding; }

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    bool isColliding = false;

    BOOST_DESCRIBE_CLASS(TriggersHandler, (Component), (), (), ())
};

} // namespace KV
