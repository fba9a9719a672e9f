#include "game/battle/VehicleFireSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"

namespace KV
{

Task<ShotOperation> VehicleFireSystem::WaitForNextShotAsync(Token token)
{
    CompletionSource<ShotOperation> next;
    const Subscription started =
        ShotSequenceStarted.Subscribe([&next](const ShotOperation& shot) { next.TrySetResult(shot); });
    co_return co_await Abandonable(next.GetTask(), token);
}

void VehicleFireSystem::StartShot(const ShotOperation& shot)
{
    currentShot = shot;
    ShotSequenceStarted.RaiseEach("A listener of a shot failed: {0}", shot);
    Forget(WatchCompletionAsync(shot), this);
}

Task<> VehicleFireSystem::WatchCompletionAsync(ShotOperation shot)
{
    const Outcome<ShotResult> end = co_await Settle(Abandonable(shot.Completion, lifetime.GetToken()));
    if (end.HasValue())
        actions.Seal(shot.ActionContext);
    else
        actions.Cancel(shot.ActionContext);
    currentShot.reset();
    if (end.IsFailed()) end.Rethrow();
}

void VehicleFireSystem::Dispose()
{
    if (currentShot) actions.Cancel(currentShot->ActionContext);
    lifetime.Cancel();
}

} // namespace KV
