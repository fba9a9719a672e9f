#pragma once

#include "engine/core/Observable.h"
#include "engine/host/Folders.h"
#include "engine/inject/Scope.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/save/SaveData.h"
#include "saves/ISaveSource.h"

namespace KV
{

/// Keeps what is saved, and tells of it.
class CareerSaves : public Durabel::ISaveSource
{
public:
    std::optional<Durabel::SaveObject> Kept;
    std::function<void()> OnSaved;

    std::optional<Durabel::SaveObject> Load() override { return Kept; }

    void Save(Durabel::SaveObject object) override
    {
        Kept = std::move(object);
        if (OnSaved) OnSaved();
    }
};

/// Adverts that end when somebody says so.
class CareerAds : public IAdsService
{
public:
    bool IsReady = true;
    std::vector<AdsPlacement> Offers; // that somebody has seen

    bool IsShowing() const { return closed != nullptr; }

    void Close(bool success) { std::exchange(closed, nullptr)(success); }

    float BannerSize() const override { return 0; }

    bool IsNoAdsMode() const override { return false; }

    void SetNoAdsMode(bool) override {}

    bool IsRewardedFree() const override { return false; }

    const ReadOnly<bool>& IsBannerActive() const override { return isBannerActive; }

    void SetBannerActive(bool) override {}

    bool IsInterstitialReady(AdsPlacement) override { return false; }

    void ShowInterstitial(AdsPlacement, std::function<void()> ended) override { ended(); }

    bool IsRewardedReady(AdsPlacement) override { return IsReady && !IsShowing(); }

    void ShowRewarded(AdsPlacement, std::function<void(bool)> ended) override { closed = std::move(ended); }

    void OnRewardedOfferShow(AdsPlacement placement, std::string_view) override { Offers.push_back(placement); }

private:
    Observable<bool> isBannerActive{false};
    std::function<void(bool)> closed;
};

/// All that the player owns and becomes, with nothing around it: no scene, no battle, no screen. It saves into memory.
///
///     CareerGame game;
///     game.Get<VehicleUpgradeService>().Upgrade("Scout");
///     game.Restart();
class CareerGame
{
public:
    /// `install` adds to the services, or takes the place of some.
    explicit CareerGame(Scope::Install install = {});

    template <class T>
    T& Get() const
    {
        return scope->Get<T>();
    }

    Scope& Services() const { return *scope; }

    /// Killed now, and started again from what was saved last.
    void Restart();

    /// A server tells it the device's time, until it is started again. It takes a frame or two.
    void HearTime();

    /// What would be saved now.
    SaveData State() const;

    CareerSaves Saves;
    CareerAds Ads;

    std::function<void()> OnDocuments; // at each start, before the save is loaded
    std::function<void()> OnLoaded;    // and after that

private:
    void Start();

    Scope::Install install;
    TemporaryFolder folder; // for what isn't progress
    std::shared_ptr<Scope> scope;
    Subscription timeServer;
};

} // namespace KV
