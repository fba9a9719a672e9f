#pragma once

#include "engine/core/Observable.h"
#include "engine/inject/Roles.h"
#include "game/core/adverts/IAdsService.h"

namespace KV
{

/// The publisher's adverts.
class MoravelAdsService : public Living, public IAdsService, public ITickable
{
public:
    /// A rewarded advert that doesn't end counts as failed after so many seconds, those not counted in which the
    /// program was paused or had no focus. What the publisher says later has no effect.
    static constexpr double LongestSeconds = 120;

    float BannerSize() const override;
    bool IsNoAdsMode() const override;
    void SetNoAdsMode(bool value) override;

    bool IsRewardedFree() const override { return false; }

    const ReadOnly<bool>& IsBannerActive() const override { return isBannerActive; }

    void SetBannerActive(bool active) override;
    bool IsInterstitialReady(AdsPlacement placement) override;
    void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) override;

    /// Not while another one is on the screen.
    bool IsRewardedReady(AdsPlacement placement) override;
    void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) override;
    void OnRewardedOfferShow(AdsPlacement placement, std::string_view extra) override;

    void Tick() override;

private:
    struct Rewarded
    {
        std::function<void(bool)> Closed;
        double Seconds = 0;
    };

    void End(const std::shared_ptr<Rewarded>& advert, bool success);

    Observable<bool> isBannerActive{false};
    std::shared_ptr<Rewarded> showing;
};

} // namespace KV
