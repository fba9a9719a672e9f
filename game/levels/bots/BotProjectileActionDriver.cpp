/*
 * Presses the primary action for a bot while its projectile flies. Track filters out shots with
 * nothing to trigger; TrackAsync then waits for the projectile and watches it frame by frame until
 * it falls at a fitting place, ends or disappears. Cancelling lifetime ends the watch at any wait.
 */
#include "game/levels/bots/BotProjectileActionDriver.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/battle/PresentationAnchor.h"
#include "game/combat/projectiles/ProjectileConfig.h"

namespace KV
{

namespace
{

// Other triggers fit anywhere. AboveTarget measures on the ground plane, so height doesn't matter:
// 1 m off on both axes gives 2, within a distance of 2, whose square is 4.
bool IsTriggerPoint(const BaseProjectilePrimaryActionConfig& action, Vec3 position, const Ref<GameEntityScope>& target)
{
    if (action.BotTrigger != BotPrimaryActionTrigger::AboveTarget) return true;
    if (!target) return false;
    const Vec3 way = position - PresentationAnchorOf(*target).Position();
    return SquaredLength(Vec2(way.x, way.z)) <= action.BotTriggerDistance * action.BotTriggerDistance;
}

} // namespace

void BotProjectileActionDriver::Track(const ShotOperation& shot, const Ref<GameEntityScope>& target)
{
    const auto& action = shot.ProjectileConfig()->PrimaryAction;
    if (lifetime.IsCancelled() || !action || action->BotTrigger == BotPrimaryActionTrigger::Never) return;
    Forget(TrackAsync(shot, target), this);
}

// Takes its arguments by value, since it runs on after the caller's references may have gone.
Task<> BotProjectileActionDriver::TrackAsync(ShotOperation shot, Ref<GameEntityScope> target)
{
    const Token token = lifetime.GetToken();
    const std::optional<ShotTracking> tracking = co_await UnlessCancelled(Abandonable(shot.Tracking, token));
    if (!tracking || !tracking->Target) co_return;

    Vec3 previous = tracking->Target->Position();
    while (!tracking->Ended.IsDone())
    {
        if (!co_await UnlessCancelled(NextFrame(token)) || !tracking->Target) co_return;
        const Vec3 position = tracking->Target->Position();
        // Waits for the descent, so a target passed on the way up triggers nothing. The return
        // makes it one request per shot.
        if (position.y < previous.y && IsTriggerPoint(*shot.ProjectileConfig()->PrimaryAction, position, target))
            co_return inputController.RequestPrimaryAction();
        previous = position;
    }
}

} // namespace KV
