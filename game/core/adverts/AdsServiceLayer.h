/*
 * Forwards every call of IAdsService to an inner service, so that a layer overrides just the calls
 * it wants to change. Layers can be stacked: a call travels inwards until one of them answers it,
 * and the callback given with it travels along.
 */
#pragma once

#include "game/core/adverts/IAdsService.h"

namespace KV
{

/// Base of what stands before another advert service: it passes on whatever the derived class leaves alone.
class AdsServiceLayer : public Living, public IAdsService
{
public:
    float BannerSize() const override { return inner.BannerSize(); }

    bool IsNoAdsMode() const override { return inner.IsNoAdsMode(); }

    void SetNoAdsMode(bool value) override { inner.SetNoAdsMode(value); }

    bool IsRewardedFree() const override { return inner.IsRewardedFree(); }

    // Hands out the inner service's own observable, so subscribers hear its changes directly and a
    // layer keeps no copy that could differ.
    const ReadOnly<bool>& IsBannerActive() const override { return inner.IsBannerActive(); }

    void SetBannerActive(bool active) override { inner.SetBannerActive(active); }

    bool IsInterstitialReady(AdsPlacement placement) override { return inner.IsInterstitialReady(placement); }

    void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) override
    {
        // The callback is moved on and not called here: whoever ends the advert has to call it.
        inner.ShowInterstitial(placement, std::move(closed));
    }

    bool IsRewardedReady(AdsPlacement placement) override { return inner.IsRewardedReady(placement); }

    void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) override
    {
        inner.ShowRewarded(placement, std::move(closed));
    }

    void OnRewardedOfferShow(AdsPlacement placement, std::string_view extra) override
    {
        inner.OnRewardedOfferShow(placement, extra);
    }

protected:
    explicit AdsServiceLayer(IAdsService& inner) : inner(inner) {}

    // Not owned, so the wrapped service must outlive the layer.
    IAdsService& inner;
};

} // namespace KV
