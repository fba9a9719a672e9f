/*
 * Looks for a menu lesson whenever something changes that could open one. Every subscription ends
 * in RequestEvaluation, which drops the lessons while the battle can't be started and otherwise
 * queues one check for the next frame. That check teaches only when no one else does and a fitting
 * window stands idle.
 */
#include "game/tutorials/MetaTutorialSystem.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"

namespace KV
{

void MetaTutorialSystem::Start()
{
    // Takes any arguments, because the events pass different ones and none of them is needed.
    const auto evaluate = [this](const auto&...) { RequestEvaluation(); };
    subscriptions.push_back(preBattle.IsPreBattleReady().Subscribe([this] { RequestEvaluation(); }));
    subscriptions.push_back(frame.CurrentChanged.Subscribe(evaluate));
    subscriptions.push_back(frame.IsInteractable.Subscribe([this] { RequestEvaluation(); }));
    subscriptions.push_back(vehicles.Changed.Subscribe(evaluate));
    subscriptions.push_back(projectiles.Changed.Subscribe(evaluate));
    subscriptions.push_back(inventory.ItemQuantityChanged.Subscribe(evaluate));
    RequestEvaluation();
}

void MetaTutorialSystem::Dispose()
{
    subscriptions.clear();
    std::exchange(lessons, nullptr).reset();
}

void MetaTutorialSystem::RequestEvaluation()
{
    // Dropping the scope ends its lessons. The next time it is ready, a new scope with a new token
    // is made.
    if (!preBattle.IsPreBattleReady().Value()) return std::exchange(lessons, nullptr).reset();
    if (!lessons) lessons = std::make_unique<CancellationScope>();
    // The exchange returns the old value: the first request of a frame starts the check, and later
    // ones find true and add nothing.
    if (!std::exchange(isRequested, true)) Forget(EvaluateAsync(lessons->GetToken()), this);
}

Task<> MetaTutorialSystem::EvaluateAsync(Token token)
{
    // Cleared even if the wait is cancelled, or no check could ever be queued again. It is cleared
    // before teaching, so events during a lesson can still ask.
    co_await Finally(NextFrame(token), [this] { isRequested = false; });
    if (!tutorials.IsActive() && frame.IsInteractable.Value() && IsWindowReady())
        co_await tutorials.TeachAsync(room, token);
}

bool MetaTutorialSystem::IsWindowReady() const
{
    UIView* current = frame.Current();
    if (!current || current->State() != ViewState::Idle) return false;
    // The start window must match by its exact type, while the casts also accept derived screens.
    return typeid(*current) == preBattle.StartWindow() || dynamic_cast<HangarScreen*>(current) ||
           dynamic_cast<AmmoScreen*>(current);
}

} // namespace KV
