/*
 * Plays adverts as plain waits, so that the game's flow can run without real ones. Initialize
 * starts the first load and follows the no-adverts flag; a show request checks readiness, waits in
 * a coroutine, counts the view and calls back. All waits share the lifetime token, which Dispose
 * cancels.
 */
#include "game/core/adverts/DummyAdsService.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/host/Application.h"
#include "game/common/CountOne.h"
#include "game/core/analytics/AnalyticsService.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

// Counts before logging, so the figure in the log includes this view.
void LogView(std::string_view what, AdsPlacement placement, Observable<int>& views)
{
    CountOne(views);
    Log::Info(fmt::format("[DummyAdsService] {} {}, view counter: {}", what, EnumName(placement), views.Value()));
}

} // namespace

void DummyAdsService::Initialize()
{
    noAdsModeChanged = data.NoAdsMode().Subscribe([this](bool isOn) {
        if (isOn) SetBannerActive(false);
    });
    Forget(LoadAsync(FirstLoadSeconds), this);
}

void DummyAdsService::Dispose()
{
    noAdsModeChanged = {};
    isBannerActive.Set(false);
    // Ends the waits still running. Adverts in play then call back without counting a view, and
    // later requests find nothing ready.
    lifetime.Cancel();
}

Task<> DummyAdsService::LoadAsync(double seconds)
{
    // Unscaled, so that a slowed or paused game doesn't hold up the load.
    co_await Delay(seconds, lifetime.GetToken(), Time::Unscaled);
    isLoaded = true;
}

float DummyAdsService::BannerSize() const
{
    if (!isBannerActive.Value() || IsNoAdsMode()) return 0;
    // With a safe margin of 34 at the bottom, for example, the size is 34 + 160 = 194.
    return Application::Current().Device().SafeMargins.Bottom + BannerPixels;
}

void DummyAdsService::SetBannerActive(bool active)
{
    Log::Info(fmt::format("[DummyAdsService] SetBannerActive {}", active));
    isBannerActive.Set(active && !IsNoAdsMode());
}

void DummyAdsService::ShowInterstitial(AdsPlacement placement, std::function<void()> closed)
{
    // When nothing is ready the callback runs before this returns, so a caller that waits for it
    // isn't left hanging.
    if (IsInterstitialReady(placement))
        Forget(PlayInterstitialAsync(placement, std::move(closed)), this);
    else if (closed)
        closed();
}

Task<> DummyAdsService::PlayInterstitialAsync(AdsPlacement placement, std::function<void()> closed)
{
    const bool isShown = co_await UnlessCancelled(Delay(AdvertSeconds, lifetime.GetToken(), Time::Unscaled));
    // The flag is checked again because it may have been set during the wait; the view then
    // doesn't count, but the callback still runs.
    if (isShown && !IsNoAdsMode()) LogView("ShowInterstitial", placement, data.InterstitialsViewsCounter);
    if (closed) closed();
}

void DummyAdsService::ShowRewarded(AdsPlacement placement, std::function<void(bool success)> closed)
{
    if (IsRewardedReady(placement))
        Forget(PlayRewardedAsync(placement, std::move(closed)), this);
    else if (closed)
        closed(false);
}

Task<> DummyAdsService::PlayRewardedAsync(AdsPlacement placement, std::function<void(bool success)> closed)
{
    const bool isShown = co_await UnlessCancelled(Delay(AdvertSeconds, lifetime.GetToken(), Time::Unscaled));
    if (isShown)
    {
        // The advert is used up and the next load begun before the callback runs, so a callback
        // that asks for readiness already hears no.
        isLoaded = false;
        Forget(LoadAsync(LoadSeconds), this);
        LogView("ShowRewarded", placement, data.RewardedViewsCounter);
    }
    // False only when the wait was cancelled, so a shutdown grants no reward.
    if (closed) closed(isShown);
}

void DummyAdsService::OnRewardedOfferShow(AdsPlacement placement, std::string_view extra)
{
    analytics.TrackRewardedOffer(EnumText(placement), extra);
}

} // namespace KV
