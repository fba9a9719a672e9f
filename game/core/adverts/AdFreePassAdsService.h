/*
 * Wraps another advert service and asks the pass anew at each call, because a pass runs out
 * without an event.
 */
#pragma once

#include "game/core/adverts/AdFreePassDataManager.h"
#include "game/core/adverts/AdsServiceLayer.h"

namespace KV
{

/// While the player's pass runs, nothing is shown, and rewards are granted within the press.
class AdFreePassAdsService : public AdsServiceLayer
{
public:
    AdFreePassAdsService(IAdsService& inner, AdFreePassDataManager& pass);

    bool IsRewardedFree() const override { return pass.IsActive() || inner.IsRewardedFree(); }

    // A request to hide still goes through; only a request to show is turned into one.
    void SetBannerActive(bool active) override { inner.SetBannerActive(active && !pass.IsActive()); }

    bool IsInterstitialReady(AdsPlacement placement) override
    {
        return !pass.IsActive() && inner.IsInterstitialReady(placement);
    }

    void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) override;

    bool IsRewardedReady(AdsPlacement placement) override
    {
        // Ready even when the inner service has nothing loaded, since nothing needs to be played.
        return pass.IsActive() || inner.IsRewardedReady(placement);
    }

    void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) override;

private:
    AdFreePassDataManager& pass;
    // Declared last, so it is the first member to go.
    Subscription passChanged;
};

} // namespace KV
