#pragma once

#include "engine/inject/Roles.h"
#include "game/core/adverts/AdsDataManager.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/startup/IGameEntryPointLoadable.h"

namespace KV
{

class AnalyticsService;

/// The publisher's adverts. Whatever goes wrong there is logged, and the game goes on.
class MoravelAdsService : public Living, public IAdsService, public IGameEntryPointLoadable, public IDisposable
{
public:
    MoravelAdsService(AdsDataManager& data, AnalyticsService& analytics) : data(data), analytics(analytics) {}

    EntryPointLoadStage Stage() const override { return EntryPointLoadStage::AfterSaveLoad; }

    /// From here on the publisher learns whether the player has bought an end to adverts.
    Task<> OnEntryPointLoading() override;

    float BannerSize() const override;

    /// The publisher remembers it, too, and longer than any save.
    bool IsNoAdsMode() const override;

    void SetNoAdsMode(bool value) override { data.SetNoAdsMode(value); }

    bool IsRewardedFree() const override { return false; }

    const ReadOnly<bool>& IsBannerActive() const override { return isBannerActive; }

    void SetBannerActive(bool active) override;
    bool IsInterstitialReady(AdsPlacement placement) override;
    void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) override;
    bool IsRewardedReady(AdsPlacement placement) override;
    void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) override;
    void OnRewardedOfferShow(AdsPlacement placement, std::string_view extra) override;

    void Dispose() override { noAdsModeChanged = {}; }

private:
    void FollowNoAdsMode(bool isOn);

    AdsDataManager& data;
    AnalyticsService& analytics;
    Observable<bool> isBannerActive{false};
    Subscription noAdsModeChanged;
};

} // namespace KV
