/*
 * Turns one hard enough contact into two events, the second after the delay unless the trigger was
 * switched off meanwhile.
 */
#include "game/combat/hazards/CollisionActivationTrigger.h"

#include "engine/data/Marks.h"

namespace KV
{

void CollisionActivationTrigger::OnContactEnter(const Contact& contact)
{
    // Speed is tested first, so a soft touch doesn't use up the single firing: with a minimum of
    // 5, a hit at 4 leaves it ready.
    if (Length(contact.RelativeVelocity) >= MinimumCollisionSpeed && TryFire()) Forget(ActivateAsync(), this);
}

Task<> CollisionActivationTrigger::ActivateAsync()
{
    OnTriggered.Raise();
    if (co_await WaitAsync()) OnActivated.Raise();
}

void CollisionActivationTrigger::Mark(Marks<CollisionActivationTrigger>& marks)
{
    marks[&CollisionActivationTrigger::MinimumCollisionSpeed].AtLeast(0);
}

} // namespace KV
