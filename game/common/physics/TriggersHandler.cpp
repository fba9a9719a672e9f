/*
 * Passes trigger callbacks on as events, and sets the flag before raising, so that listeners who
 * ask IsColliding get the new state.
 */
#include "game/common/physics/TriggersHandler.h"

namespace KV
{

void TriggersHandler::OnTriggerEnter(Collider& other)
{
    isColliding = true;
    TriggerEntered.Raise(other);
}

void TriggersHandler::OnTriggerStay(Collider& other)
{
    isColliding = true;
    TriggerStayed.Raise(other);
}

void TriggersHandler::OnTriggerExit(Collider& other)
{
    isColliding = false;
    TriggerExited.Raise(other);
}

} // namespace KV
