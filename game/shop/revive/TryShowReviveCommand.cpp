/*
 * Offers a revive when the conditions for it are met and returns whether the player paid.
 * ExecuteAsync asks IsDue, resets the view model and lets AskAsync show the window and wait for
 * the answer, then hides the window however that ended.
 */
#include "game/shop/revive/TryShowReviveCommand.h"

#include "engine/async/Combine.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/shop/revive/RevivePurchaseService.h"
#include "game/shop/revive/ReviveScreen.h"

namespace KV
{

bool TryShowReviveCommand::IsDue(const DeathContext& deathContext, float opponentsHealthPercent) const
{
    // The health threshold is inclusive, and one way to pay is enough: a ready advert or
    // sufficient diamonds.
    return deathContext.AllowsRecovery() && restrictions.IsPassed(config.ActivityRestrictions) && data.CanUse() &&
           opponentsHealthPercent <= static_cast<float>(config.OpponentHealthPercentThreshold) &&
           (ads.IsRewardedReady(AdsPlacement::Revive) || payment.CanAfford());
}

Task<bool> TryShowReviveCommand::ExecuteAsync(DeathContext deathContext, float opponentsHealthPercent, Token token)
{
    token.ThrowIfCancelled();
    if (!IsDue(deathContext, opponentsHealthPercent)) co_return false;
    auto& window = FindOrCreate<ReviveScreen>(uiFrame, viewFactory);
    // Created once and reused, which is why Prepare has to reset it before each offer.
    if (!screen) screen = scope.Create<ReviveScreenViewModel>();
    screen->Prepare();
    // Hiding is bound to the frame's lifetime and not to `token`, so a cancelled offer is still
    // taken off the screen. The view may be gone by then.
    co_return co_await Finally(AskAsync(token), [this, view = Ref(window)] {
        return view ? Transit(uiFrame.Hide(*view), uiFrame.Lifetime()) : Task<>();
    });
}

Task<bool> TryShowReviveCommand::AskAsync(Token token)
{
    // Awaited first, so the countdown doesn't start before the window is shown.
    co_await Transit(uiFrame.Show<ReviveScreen>(screen), token);
    co_return co_await screen->RunAsync(token);
}

} // namespace KV
