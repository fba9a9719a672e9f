/*
 * Shows an interstitial if the restrictions allow it, and holds the caller until it closes, the
 * time runs out or the wait is cancelled.
 */
#include "game/core/adverts/TryShowInterstitialCommand.h"

#include "engine/async/CompletionSource.h"
#include "engine/async/Limit.h"
#include "game/core/GameConfig.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

#include <fmt/format.h>

namespace KV
{

std::shared_ptr<TryShowInterstitialCommand> TryShowInterstitialCommand::WithPlacement(AdsPlacement value)
{
    placement = value;
    return Keep(*this);
}

std::shared_ptr<TryShowInterstitialCommand> TryShowInterstitialCommand::WithCancellation(Token value)
{
    cancellation = std::move(value);
    return Keep(*this);
}

Task<> TryShowInterstitialCommand::ExecuteAsync()
{
    if (cancellation.IsCancelled() || !restrictions.IsPassed(config.LevelEndInterstitialRestrictions)) co_return;
    const auto closed = std::make_shared<CompletionSource<>>();
    // The callback shares ownership of the source, so a call after the timeout still finds it and
    // changes nothing.
    ads.ShowInterstitial(placement, [closed] { closed->TrySetResult(); });
    const auto isBack = co_await UnlessCancelled(EndsWithin(LongestSeconds, closed->GetTask(), cancellation));
    // There are three outcomes: true when closed, false when time ran out, and empty when
    // cancelled. Comparing with false leaves the empty one out, so a cancellation logs no timeout.
    if (isBack == false)
        Log::Warning(fmt::format("[Ads] Interstitial close callback timed out for {}; resuming the level flow.",
                                 EnumName(placement)));
}

} // namespace KV
