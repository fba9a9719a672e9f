/*
 * Stands in for the advert service without a screen or a wait. ShowRewarded keeps its callback in
 * a public field, and the advert lasts until the test calls it; the flags decide beforehand
 * whether adverts are ready, free or failing.
 */
#pragma once

#include "engine/core/Errors.h"
#include "game/core/adverts/IAdsService.h"

namespace KV
{

/// Rewarded adverts that end when a test says so: ads.Closed(true).
class FakeAds : public Living, public IAdsService
{
public:
    bool IsReady = true, IsFree = false, Throws = false;
    AdsPlacement Placement = AdsPlacement::Revive; // the only one with adverts
    std::function<void(bool)> Closed;              // of the latest one
    int Shown = 0, Offers = 0;

    float BannerSize() const override { return 0; }

    bool IsNoAdsMode() const override { return false; }

    void SetNoAdsMode(bool) override {}

    bool IsRewardedFree() const override { return IsFree; }

    const ReadOnly<bool>& IsBannerActive() const override { return banner; }

    void SetBannerActive(bool) override {}

    bool IsInterstitialReady(AdsPlacement) override { return false; }

    void ShowInterstitial(AdsPlacement, std::function<void()>) override {}

    bool IsRewardedReady(AdsPlacement placement) override { return IsFree || (IsReady && placement == Placement); }

    void ShowRewarded(AdsPlacement, std::function<void(bool)> closed) override
    {
        // Counted before the throw, so a failed show raises Shown as well but leaves Closed as it
        // was.
        Shown++;
        if (Throws) throw InvalidOperationError("No advert today.");
        Closed = std::move(closed);
        // A free reward is granted before ShowRewarded returns, without the test closing anything.
        if (IsFree) Closed(true);
    }

    void OnRewardedOfferShow(AdsPlacement, std::string_view) override { Offers++; }

private:
    Observable<bool> banner{false};
};

} // namespace KV
