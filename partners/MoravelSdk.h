#pragma once

#include "engine/async/Task.h"
#include "engine/core/Living.h"
#include "partners/MoravelGameConfig.h"
#include "partners/ReportLog.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{
class DebugPage;
}

namespace Partners
{

struct StoreProduct;

struct MoravelConfig
{
    std::string AppKey;
    bool DisableAutoBanner = false; // the game shows and hides the banner itself
    std::function<void()> NonConfirmedPurchaseReceived = nullptr;
};

/// What becomes of a full-screen advert.
enum class AdvertAnswer
{
    Ask,     // it is shown, and the player watches or closes it
    Watch,   // to the end, without asking
    Skip,    // closed at once, without asking
    Throw,   // the call itself fails, as do those about banners and premium
    NeverEnd // nothing is shown, and its close is never reported
};
BOOST_DESCRIBE_ENUM(AdvertAnswer, Ask, Watch, Skip, Throw, NeverEnd)

/// How the publisher behaves. Tests set it, and so does the debug panel.
struct MoravelBehaviour
{
    bool Starts = true; // false: it never gets ready
    double StartSeconds = 0.3;
    bool HasAdverts = true;
    std::vector<std::string> PlacementsWithoutAdverts;
    AdvertAnswer Adverts = AdvertAnswer::Ask;
    double InterstitialPause = 180; // seconds without one that nobody asked for, after any that was seen
    float BannerHeight = 80;        // pixels
    bool IsConsentApplicable = true;
    std::string BuildVersion; // empty: the publisher doesn't know one
    std::string PrivacyPolicyLink = "https://moravel.example/privacy";
    std::string SupportLink = "https://moravel.example/support";

    BOOST_DESCRIBE_CLASS(MoravelBehaviour, (),
                         (Starts, StartSeconds, HasAdverts, PlacementsWithoutAdverts, Adverts, InterstitialPause,
                          BannerHeight, IsConsentApplicable, BuildVersion, PrivacyPolicyLink, SupportLink),
                         (), ())
};

/// Whether the publisher may drop events of a kind that come too often.
enum class EventLimit
{
    Disabled,
    Enabled
};
BOOST_DESCRIBE_ENUM(EventLimit, Disabled, Enabled)

/// The publisher's adverts, analytics, remote configuration and consent, played by this machine: adverts are tests,
/// documents come from a folder, and reports end in a file. What it keeps and writes is in `partners/` of the data
/// folder. Close callbacks come exactly once, in a later frame.
class MoravelSdk : public Engine::Living
{
public:
    static MoravelSdk& Current();

    MoravelSdk();
    ~MoravelSdk() override;

    MoravelBehaviour Behaviour;

    /// Returns at once. Without an app key it never gets ready, and logs why.
    void Start(MoravelConfig config);

    bool IsInitialized() const { return isInitialized; }

    /// Empty until the publisher is ready.
    const MoravelGameConfig& GameConfig() const { return gameConfig; }

    // ---- Adverts. An empty placement is one that has no name.

    bool IsInterstitialAvailable(std::string_view placement, int countdown = 0) const;

    /// Whether one is shown. Only then, `closed` is called.
    bool ShowInterstitial(std::string_view placement, std::function<void()> closed);

    /// The next one needs a moment to load.
    bool IsRewardedAvailable(std::string_view placement) const;

    /// `closed` hears whether the reward is earned; it isn't when none was available.
    void ShowRewarded(std::string_view placement, std::function<void(bool success)> closed);

    void ShowBanner();
    void HideBanner();

    /// Of the banner with its background, in pixels; 0 while it is hidden.
    float BannerHeight() const;

    /// Premium players see no banners and interstitials.
    bool IsPremium() const { return state.IsPremium; }

    void EnablePremium();

    // ---- Analytics. Absent texts are empty.

    void TrackApplicationLoaded();
    void TrackRewardedOffer(std::string_view placement, std::string_view extra, EventLimit limit);
    void TrackTutorialStep(std::string_view tutorial, std::string_view step);
    void TrackTutorialCompleted();
    void TrackSoftIncome(std::int64_t amount, std::int64_t total, std::string_view place);
    void TrackSoftOutcome(std::int64_t amount, std::int64_t total, std::string_view place);
    void TrackHardIncome(std::int64_t amount, std::int64_t total, std::string_view place);
    void TrackHardOutcome(std::int64_t amount, std::int64_t total, std::string_view place);

    void TrackEvent(std::string_view name, std::string_view data);
    void TrackEvent(std::string_view name, std::int64_t amount, std::int64_t total, std::string_view place);
    void TrackTagEvent(std::string_view name, std::string_view tag, int param1, int param2, std::string_view extra1,
                       std::string_view extra2);

    void TrackLevelStarted(std::string_view name, int level, int score, std::string_view meta, int number,
                           std::string_view text, std::string_view context);
    void TrackLevelCompleted(std::string_view name, int level, int score, std::string_view data, int seconds,
                             std::string_view meta, std::string_view context);
    void TrackLevelFailed(std::string_view name, int level, int score, std::string_view reason, int seconds,
                          std::string_view data, std::string_view context);
    void TrackExtraLevelStarted(std::string_view tag, int number, std::string_view meta, std::string_view text,
                                std::string_view context);
    void TrackExtraLevelCompleted(std::string_view tag, int score, int number, std::string_view data,
                                  std::string_view meta, std::string_view context);
    void TrackExtraLevelFailed(std::string_view tag, int score, int number, std::string_view reason,
                               std::string_view data, std::string_view context);

    void TrackClick(std::string_view screen, std::string_view element, int number = 0, std::string_view context = {});
    void TrackScreen(std::string_view screen, int number = 0, std::string_view context = {});

    /// A purchase that was newly granted.
    void TrackOrder(const StoreProduct& product, std::string_view placement, std::string_view receipt,
                    std::string_view transactionId);

    /// The latest reports, the newest last, as they stand in analytics.jsonl:
    /// {"Time":"2026-03-29T01:00:00Z","Name":"TutorialStep","Tutorial":"Aim","Step":"Fire"}
    const std::deque<std::string>& RecentReports() const { return reports.Recent(); }

    // ---- Around the game

    bool IsRatePopupShown() const { return state.IsRatePopupShown; }

    /// Shows it unless this installation has seen it before, and tells whether it had.
    bool ShowRatePopup();

    bool IsConsentApplicable() const { return isInitialized && Behaviour.IsConsentApplicable; }

    /// While it is refused, nothing is reported.
    bool HasConsent() const { return state.HasConsent; }

    void SetConsent(bool value);

    /// Refuses it, and asks the player once more.
    void RevokeConsent();

    /// In the browser. The text is what the player would write.
    void OpenPrivacyPolicy();
    void OpenSupport(std::string_view text);

    /// Empty when the publisher doesn't know one.
    const std::string& BuildVersion() const { return Behaviour.BuildVersion; }

    /// The partners' page of the debug panel.
    void ShowDebugMenu();

private:
    struct State
    {
        bool HasConsent = true; // as if the publisher had asked at the first start
        bool IsRatePopupShown = false;
        bool IsPremium = false;

        BOOST_DESCRIBE_CLASS(State, (), (HasConsent, IsRatePopupShown, IsPremium), (), ())
    };

    void AddOptions();
    void PauseInterstitials();
    Engine::Task<> GetReady();
    Engine::Task<> Play(std::string text, std::function<void(bool)> closed);
    Engine::Task<bool> Watch(std::string text);
    Engine::Task<> AskForConsent();
    bool HasAdvert(std::string_view placement) const;
    void CheckCall() const;
    void Report(std::string_view name, std::initializer_list<std::pair<std::string_view, ReportLog::Value>> values);
    Engine::Task<> WriteSoon();
    void Keep();

    State state;
    MoravelConfig config;
    MoravelGameConfig gameConfig;
    ReportLog reports;
    double nextReward = 0;       // when the next rewarded advert has loaded
    double nextInterstitial = 0; // when the next one may come
    bool isStarted = false, isInitialized = false;
    bool isPlaying = false; // a full-screen advert
    bool isBannerShown = false;
    std::unique_ptr<Engine::DebugPage> page;
};

} // namespace Partners
