/*
 * Translates each physics callback into an event type and hands it to Raise, which runs the
 * matching entries. What was touched isn't passed on.
 */
#include "game/common/physics/PhysicsHostkitEventHandler.h"

namespace KV
{

void PhysicsHostkitEventHandler::OnContactEnter(const Contact&)
{
    Raise(PhysicsEventType::CollisionEnter);
}

void PhysicsHostkitEventHandler::OnContactExit(const Contact&)
{
    Raise(PhysicsEventType::CollisionExit);
}

void PhysicsHostkitEventHandler::OnTriggerEnter(Collider&)
{
    Raise(PhysicsEventType::TriggerEnter);
}

void PhysicsHostkitEventHandler::OnTriggerExit(Collider&)
{
    Raise(PhysicsEventType::TriggerExit);
}

void PhysicsHostkitEventHandler::Raise(PhysicsEventType type)
{
    // Several entries may share a type; they are raised in list order.
    for (const auto& entry : Events)
        if (entry->Type == type && !entry->isDone)
        {
            // An entry without Once stores false here and stays ready for the next touch.
            entry->isDone = entry->Once; // first: the event may cause the next touch
            entry->Event.Raise();
        }
}

} // namespace KV
