/*
 * Turns contact callbacks into events. The flag changes before the event is raised, so listeners
 * that ask IsColliding get the new state.
 */
#include "game/common/physics/CollisionsHandler.h"

namespace KV
{

void CollisionsHandler::OnCollisionMessage(const Ref<SceneObject>& messageObject, const Contact& collision)
{
    // Leaves isColliding as it is.
    CollisionMessageReceived.Raise(messageObject, collision);
}

void CollisionsHandler::OnContactEnter(const Contact& contact)
{
    isColliding = true;
    CollisionEntered.Raise(contact);
}

void CollisionsHandler::OnContactStay(const Contact& contact)
{
    // Sets again what the end of another touch may have cleared.
    isColliding = true;
    CollisionStayed.Raise(contact);
}

void CollisionsHandler::OnContactExit(const Contact& contact)
{
    isColliding = false;
    CollisionExited.Raise(contact);
}

} // namespace KV
