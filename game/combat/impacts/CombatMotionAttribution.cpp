/*
 * Keeps the latest push that a player's action gave, until that action completes. A new push
 * replaces the old one, and after disposal nothing is recorded any more.
 */
#include "game/combat/impacts/CombatMotionAttribution.h"

#include "engine/core/Clock.h"

namespace KV
{

CombatMotionAttribution::CombatMotionAttribution(CombatActionTracker& tracker)
    : tracker(tracker),
      completed(tracker.ActionCompleted.Subscribe([this](const auto& completion) { Clear(completion.ActionId); }))
{}

void CombatMotionAttribution::RecordImpulse(const CombatActionContext& context, Vec3 appliedImpulse)
{
    const CombatCauseType cause = context.Cause().Type;
    const bool isPush = cause == CombatCauseType::Projectile || cause == CombatCauseType::ExplosiveObject;
    if (isDisposed || !context.IsValid() || !context.IsTracked() || !isPush || !context.IsPlayerAction()) return;
    // Written as a negation so that a NaN impulse is turned away as well as a zero one.
    if (!(SquaredLength(appliedImpulse) > std::numeric_limits<float>::denorm_min())) return;
    // An action that is already over will not complete again, so nothing would clear its record.
    if (!tracker.TryGetContext(context.ActionId())) return;
    latest = {context.ActionId(), static_cast<float>(Clock::Current().UnscaledNow())};
}

void CombatMotionAttribution::Clear(CombatActionId actionId)
{
    if (latest && latest->ActionId == actionId) Clear();
}

void CombatMotionAttribution::Dispose()
{
    isDisposed = true;
    completed.Reset();
    Clear();
}

} // namespace KV
