#pragma once

#include "engine/inject/Roles.h"
#include "game/core/adverts/AdsServiceLayer.h"

namespace KV
{

/// What the game talks to. One rewarded advert is on the screen at a time, with nothing beside it, and whoever asked
/// for it is answered once, whatever becomes of it.
class GuardedAdsService : public AdsServiceLayer, public ITickable
{
public:
    /// A rewarded advert that doesn't end counts as failed after so many seconds, those not counted in which the
    /// program was paused or had no focus. What is said later has no effect.
    static constexpr double LongestSeconds = 120;

    explicit GuardedAdsService(IAdsService& inner) : AdsServiceLayer(inner) {}

    bool IsInterstitialReady(AdsPlacement placement) override
    {
        return !showing && inner.IsInterstitialReady(placement);
    }

    void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) override;

    bool IsRewardedReady(AdsPlacement placement) override { return !showing && inner.IsRewardedReady(placement); }

    void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) override;

    void Tick() override;

private:
    struct Rewarded
    {
        std::function<void(bool)> Closed;
        double Seconds = 0;
    };

    void End(std::shared_ptr<Rewarded> advert, bool success);

    std::shared_ptr<Rewarded> showing;
};

} // namespace KV
