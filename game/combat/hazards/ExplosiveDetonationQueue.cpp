/*
 * Spaces out the explosions of a level by a fixed interval. A request goes off at once when nobody
 * waits and the interval has passed; otherwise it is sorted in, and Tick releases at most one at a
 * time. Each waiting entry holds a lease on the damage batch and on its action, and both end with
 * the entry.
 */
#include "game/combat/hazards/ExplosiveDetonationQueue.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/combat/hazards/VehicleActivationTrigger.h"
#include "game/combat/level/GameplayFlowConfig.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/common/scenes/SceneUtils.h"

namespace KV
{

void ExplosiveDetonationQueue::Arm(const Scene& scene)
{
    for (ExplosiveObject* explosive : SceneUtils::GetAllComponents<ExplosiveObject>(scene, Inactive::Include))
    {
        PoolingSystem::Preload(explosive->ExplosionEffect, 1, scene);
        if (auto* trigger = explosive->Get<VehicleActivationTrigger>()) trigger->Initialize(actions);
        explosive->Initialize(*this);
    }
}

bool ExplosiveDetonationQueue::IsOpen() const
{
    return Clock::Current().Ticks(Time::Scaled) >= nextDetonation;
}

void ExplosiveDetonationQueue::GoOff(ExplosiveObject& explosive, const ExplosiveDetonationRequest& request)
{
    // Set before the blast, so that neighbours it sets off find the queue closed and wait their
    // turn.
    nextDetonation = Clock::Current().Ticks(Time::Scaled) + Clock::ToTicks(flow.ExplosiveDetonationInterval);
    LogErrors([&] { explosive.GoOff(request); }, &explosive); // whoever has set it off goes on
}

void ExplosiveDetonationQueue::Request(ExplosiveObject& explosive, const ExplosiveDetonationRequest& request,
                                       float squaredDistance)
{
    if (isDisposed) return;
    if (pending.empty() && IsOpen()) return GoOff(explosive, request);
    const std::int64_t frame = Clock::Current().Frame();
    // Earlier frames come first, then smaller distances. With 4 and 9 waiting from this frame, a 6
    // goes between them, while a 1 from the next frame goes behind both. Equals keep their order
    // of arrival.
    const auto comesLater = [&](const Pending& other) {
        return std::tie(frame, squaredDistance) < std::tie(other.Frame, other.SquaredDistance);
    };
    pending.insert(
        std::ranges::find_if(pending, comesLater),
        Pending{frame, squaredDistance, explosive, request, damageBatch.Begin(), request.Context.AcquireLease()});
}

void ExplosiveDetonationQueue::Tick()
{
    while (!pending.empty() && IsOpen())
    {
        // Taken out before it goes off, because the blast may call Request and change the list.
        // Its leases last until this entry leaves scope.
        const Pending next = std::move(pending.front());
        pending.erase(pending.begin());
        // An explosive that is gone costs no interval: the loop tries the next one in the same
        // tick.
        if (next.Explosive && next.Explosive->GetScene().IsValid()) return GoOff(*next.Explosive, next.Request);
    }
}

void ExplosiveDetonationQueue::Dispose()
{
    isDisposed = true;
    // The member is empty before the entries and their leases die, so whatever a closing lease
    // sets off finds no half-destroyed list.
    std::exchange(pending, {});
}

} // namespace KV
