/*
 * Tracks one rewarded advert at a time and answers its caller once. ShowRewarded puts a record
 * into `showing`; the advert's callback, an exception or the time summed up by Tick hands that
 * record to End, and whichever comes first clears it. While it is set, interstitials are skipped
 * and their callers called back at once.
 */
#include "game/core/adverts/GuardedAdsService.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"

namespace KV
{

void GuardedAdsService::ShowInterstitial(AdsPlacement placement, std::function<void()> closed)
{
    if (!showing) return inner.ShowInterstitial(placement, std::move(closed));
    if (closed) closed();
}

void GuardedAdsService::ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed)
{
    if (!IsRewardedReady(placement))
    {
        if (closed) closed(false);
        return;
    }
    const auto advert = std::make_shared<Rewarded>(std::move(closed));
    showing = advert;
    try
    {
        inner.ShowRewarded(placement, [self = Ref(this), advert](bool success) {
            if (self) self->End(advert, success);
        });
    }
    catch (const std::exception& error)
    {
        Log::Error(std::string("[GuardedAdsService] Rewarded ad failed: ") + error.what());
        End(advert, false);
    }
}

void GuardedAdsService::Tick()
{
    const Application& application = Application::Current();
    if (!showing || !application.HasFocus() || application.IsPaused()) return;
    showing->Seconds += Clock::Current().UnscaledDelta();
    if (showing->Seconds >= LongestSeconds) End(showing, false);
}

void GuardedAdsService::End(std::shared_ptr<Rewarded> advert, bool success)
{
    // A late call carries its own old record, so it can't end a newer advert.
    if (showing != advert) return;
    // Cleared before the callback runs, so that the callback can already ask for another advert.
    showing = nullptr;
    if (advert->Closed) advert->Closed(success);
}

} // namespace KV
