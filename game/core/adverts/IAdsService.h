#pragma once

#include "engine/core/Observable.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <string_view>

namespace KV
{

/// Where an advert is shown.
enum class AdsPlacement
{
    None,
    LevelEnd,
    MultiplyLevelReward,
    Revive,
    UnlockVehicle,
    UnlockProjectile,
    FreeHardOffer,
    PvpEnd,
    DailyChest
};
BOOST_DESCRIBE_ENUM(AdsPlacement, None, LevelEnd, MultiplyLevelReward, Revive, UnlockVehicle, UnlockProjectile,
                    FreeHardOffer, PvpEnd, DailyChest)

/// What the publisher and analytics call them.
inline void Mark(Marks<AdsPlacement>& marks)
{
    marks[AdsPlacement::None].Text("");
    marks[AdsPlacement::LevelEnd].Text("ad_interstitial_level");
    marks[AdsPlacement::MultiplyLevelReward].Text("ad_rewarded_mult_level_reward");
    marks[AdsPlacement::Revive].Text("ad_rewarded_revive");
    marks[AdsPlacement::UnlockVehicle].Text("ad_rewarded_unlock_vehicle");
    marks[AdsPlacement::UnlockProjectile].Text("ad_rewarded_unlock_projectile");
    marks[AdsPlacement::FreeHardOffer].Text("ad_rewarded_shop_hard");
    marks[AdsPlacement::PvpEnd].Text("ad_interstitial_pvp");
    marks[AdsPlacement::DailyChest].Text("ad_rewarded_daily_chest");
}

/// Every advert of the game: the banner, those between battles, and those that pay a reward.
class IAdsService
{
public:
    virtual ~IAdsService() = default;

    /// Pixels of the screen's height that the banner takes; 0 while there is none.
    virtual float BannerSize() const = 0;

    virtual bool IsNoAdsMode() const = 0;
    virtual void SetNoAdsMode(bool value) = 0;

    /// Rewards are granted without an advert.
    virtual bool IsRewardedFree() const = 0;

    virtual const ReadOnly<bool>& IsBannerActive() const = 0;
    virtual void SetBannerActive(bool active) = 0;

    virtual bool IsInterstitialReady(AdsPlacement placement) = 0;

    /// `closed` may be empty. It is called once, also when no advert was shown.
    virtual void ShowInterstitial(AdsPlacement placement, std::function<void()> closed) = 0;

    virtual bool IsRewardedReady(AdsPlacement placement) = 0;

    /// `closed` may be empty. It hears whether the reward is earned.
    virtual void ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed) = 0;

    /// The player sees an offer to watch one: for analytics.
    virtual void OnRewardedOfferShow(AdsPlacement placement, std::string_view extra) = 0;
};

} // namespace KV
