/*
 * Keeps the panel in step with the purchase service. A change starts one follower, which compares
 * the service's busy state with what is shown and shows or hides the panel until the two agree.
 */
#include "game/shop/purchases/IapProcessingPanel.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "game/core/purchases/IIapPurchaseService.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

Task<> IapProcessingPresentationController::OnEntryPointLoading()
{
    changed = purchases.Changed.Subscribe([this] { Follow(); });
    Follow();
    return {};
}

void IapProcessingPresentationController::Follow()
{
    // A change during a run needs no second follower: the loop reads IsBusy again after each show
    // or hide.
    if (std::exchange(isFollowing, true)) return;
    Forget(Finally(FollowAsync(lifetime.GetToken()), [this] { isFollowing = false; }), this);
}

/// What begins and ends within a frame never shows.
Task<> IapProcessingPresentationController::FollowAsync(Token token)
{
    while (true)
    {
        co_await Reach(Phase::PreLateUpdate, token);
        if (purchases.IsBusy() == isShown) co_return;
        isShown = purchases.IsBusy();
        UIView& panel = FindOrCreate<IapProcessingPanel>(uiFrame, views);
        const Outcome<> end = co_await Settle(isShown ? uiFrame.Show(panel) : uiFrame.Hide(panel));
        if (!end.IsFailed()) continue;
        // Without the subscription no later change starts a follower.
        changed = {};
        if (isShown) Forget(uiFrame.Hide(panel), this);
        co_return Log::Error("IAP processing presentation failed: " + DescribeError(end.Failure()));
    }
}

} // namespace KV
