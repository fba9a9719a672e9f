/*
 * Adds a speed threshold to the trigger that fires once, listening to the contacts of its object.
 */
#pragma once

#include "engine/physics/Contact.h"
#include "game/combat/hazards/ActivationTrigger.h"

namespace KV
{

/// Fires when something hits the object hard enough.
class CollisionActivationTrigger : public ActivationTrigger, public IContactListener
{
public:
    // Compared with the length of the whole relative velocity, so a glancing hit counts as much as
    // a head-on one; equal is enough.
    float MinimumCollisionSpeed = 5;

    void OnContactEnter(const Contact& contact) override;

    static void Mark(Marks<CollisionActivationTrigger>& marks);

private:
    Task<> ActivateAsync();

    BOOST_DESCRIBE_CLASS(CollisionActivationTrigger, (ActivationTrigger), (MinimumCollisionSpeed), (), ())
};

} // namespace KV
