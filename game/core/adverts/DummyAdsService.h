/*
 * Stands in for a real advert service behind the same interface. Counters and the no-adverts flag
 * live in AdsDataManager, where they are saved, while the banner, the loaded advert and the
 * running waits belong to this object. Initialize must run before a rewarded advert can become
 * ready, since it starts the first load.
 */
#pragma once

#include "engine/async/Task.h"
#include "engine/inject/Roles.h"
#include "game/common/CancellationScope.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/IAdsService.h"

namespace KV
{

class AnalyticsService;

/// Adverts for runs without a publisher: they take their time, show nothing, and always pay.
class DummyAdsService : public Living, public IAdsService, public IInitializable, public IDisposable
{
public:
    // In seconds: a rewarded advert is ready about 6 after Initialize, plays for 0.1, and the next
    // is ready about 2 after that.
    static constexpr double FirstLoadSeconds = 6, LoadSeconds = 2, AdvertSeconds = 0.1;
    static constexpr float BannerPixels = 160;

    DummyAdsService(AdsDataManager& data, AnalyticsService& analytics) : data(data), analytics(analytics) {}

    void Initialize() override;
    void Dispose() override;

    float BannerSize() const override;

    bool IsNoAdsMode() const override { return data.NoAdsMode().Value(); }

    void SetNoAdsMode(bool value) override { data.SetNoAdsMode(value); }

    bool IsRewardedFree() const override { return false; }

    const ReadOnly<bool>& IsBannerActive() const override { return isBannerActive; }

    void SetBannerActive(bool active) override;

    // Needs no loading, so it is ready from the start, unless the player has turned adverts off.
    bool IsInterstitialReady(AdsPlacement) override { return !lifetime.IsCancelled() && !IsNoAdsMode(); }

    void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) override;

    // The no-adverts flag plays no part here: these are adverts that the player asks for.
    bool IsRewardedReady(AdsPlacement) override { return !lifetime.IsCancelled() && isLoaded; }

    void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) override;
    void OnRewardedOfferShow(AdsPlacement placement, std::string_view extra) override;

private:
    Task<> LoadAsync(double seconds);
    Task<> PlayInterstitialAsync(AdsPlacement placement, std::function<void()> closed);
    Task<> PlayRewardedAsync(AdsPlacement placement, std::function<void(bool success)> closed);

    AdsDataManager& data;
    AnalyticsService& analytics;
    Observable<bool> isBannerActive{false};
    bool isLoaded = false; // a rewarded advert
    Subscription noAdsModeChanged;
    // Both readiness checks read it too, so once it is cancelled no new advert starts.
    CancellationScope lifetime;
};

} // namespace KV
