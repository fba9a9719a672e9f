/*
 * Answers advert requests itself while the pass runs, and hands them to the inner service
 * otherwise.
 */
#include "game/core/adverts/AdFreePassAdsService.h"

namespace KV
{

AdFreePassAdsService::AdFreePassAdsService(IAdsService& inner, AdFreePassDataManager& pass)
    : AdsServiceLayer(inner), pass(pass), passChanged(pass.Changed.Subscribe([this] {
          // Only ever hides: after a pass ends, the banner stays off until someone asks again.
          if (this->pass.IsActive()) this->inner.SetBannerActive(false);
      }))
{}

void AdFreePassAdsService::ShowInterstitial(AdsPlacement placement, std::function<void()> closed)
{
    if (!pass.IsActive()) return inner.ShowInterstitial(placement, std::move(closed));
    if (closed) closed();
}

void AdFreePassAdsService::ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed)
{
    if (!pass.IsActive()) return inner.ShowRewarded(placement, std::move(closed));
    // True although nothing was played: the pass itself earns the reward.
    if (closed) closed(true);
}

} // namespace KV
