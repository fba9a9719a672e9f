/*
 * Runs the advert services against a partner SDK whose behaviour the tests set. Requests enter at
 * the guard, go through the service that knows about passes and reach the publisher's, and the
 * views are counted in the shared data manager. Answers travel back through callbacks. The fixture
 * moves time by hand and turns an answer into a short text, so that a table can tell one given at
 * once from one that came later or not at all.
 */
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "game/core/adverts/AdFreePassAdsService.h"
#include "game/core/adverts/GuardedAdsService.h"
#include "game/core/adverts/MoravelAdsService.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/events/InternetConnection.h"
#include "partners/MoravelSdk.h"

#include <gtest/gtest.h>

using namespace KV;
using Partners::AdvertAnswer, Partners::MoravelSdk;

namespace
{

class AdvertStack : public testing::Test
{
protected:
    AdvertStack()
    {
        MoravelSdk::Current().Start({.AppKey = "key", .DisableAutoBanner = true});
        Wait(0.5);
        publisher.OnEntryPointLoading().Result();
    }

    // Ticks the guard by hand beside the application, so a test has to let time pass through this
    // method. Rounding of the tenths can add a step, so nothing may depend on an exact moment.
    void Wait(double seconds)
    {
        for (double left = seconds; left > 0; left -= 0.1)
        {
            application.Step(0.1);
            ads.Tick();
        }
    }

    /// What a request is answered with: "+" and "-" at once, "(+)" later, "none" never.
    std::string Reward(double seconds = 10) { return Ask(true, seconds); }

    std::string Interstitial(double seconds = 10) { return Ask(false, seconds); }

    std::string Ask(bool isRewarded, double seconds)
    {
        // Shared with the callback, which may still come after this method has returned "none".
        // Answers are appended, so a second call would show up as "(++)".
        const auto answer = std::make_shared<std::string>();
        if (isRewarded)
            ads.ShowRewarded(AdsPlacement::Revive, [=](bool success) { *answer += success ? "+" : "-"; });
        else
            ads.ShowInterstitial(AdsPlacement::LevelEnd, [=] { *answer += "+"; });
        if (!answer->empty()) return *answer;
        Wait(seconds);
        return answer->empty() ? "none" : "(" + *answer + ")";
    }

    std::string Views() const
    {
        return std::to_string(data.InterstitialsViewsCounter.Value()) + "/" +
               std::to_string(data.RewardedViewsCounter.Value());
    }

    // The order of the members counts: later ones are built from earlier ones, and are destroyed
    // before them.
    Application application;
    InternetConnection connection;
    TrustedClockConfig clockConfig;
    TrustedClock clock{clockConfig, connection};
    AnalyticsConfig analyticsConfig;
    AnalyticsService analytics{analyticsConfig};
    AdsDataManager data{std::make_shared<AdsConfig>()};
    AdFreePassDataManager pass{clock};
    MoravelAdsService publisher{data, analytics};
    AdFreePassAdsService passes{publisher, pass};
    GuardedAdsService ads{passes};
};

TEST_F(AdvertStack, ShowsAndCountsWhatThePlayerHasNotBoughtAnEndTo)
{
    // A skipped interstitial counts as a view, a skipped reward doesn't, hence 1/0. A pass gives
    // the reward without an advert, while "no ads" leaves the rewarded ones in place.
    const struct
    {
        std::string Bought;
        AdvertAnswer Answer;
        std::string Interstitial, Reward, Views;
        bool HasBanner;
    } cases[] = {
        {"", AdvertAnswer::Watch, "(+)", "(+)", "1/1", true},
        {"", AdvertAnswer::Skip, "(+)", "(-)", "1/0", true},
        {"", AdvertAnswer::Throw, "+", "-", "0/0", false},
        {"pass", AdvertAnswer::Watch, "+", "+", "0/0", false},
        {"no ads", AdvertAnswer::Watch, "+", "(+)", "0/1", false},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Bought + " " + EnumName(test.Answer));
        MoravelSdk::Current().Behaviour.Adverts = test.Answer;
        MoravelSdk::Current().Behaviour.InterstitialPause = 0;
        data.InterstitialsViewsCounter.Set(0);
        data.RewardedViewsCounter.Set(0);
        pass.Reset();
        if (test.Bought == "pass") pass.TryExtend(std::chrono::hours(1));
        // The loop doesn't turn this off again, so the case has to stay the last one in the table;
        // a pass is taken back by Reset.
        if (test.Bought == "no ads") ads.SetNoAdsMode(true);
        const LogCapture log;
        ads.SetBannerActive(true);
        EXPECT_EQ(ads.IsBannerActive().Value(), test.HasBanner);
        EXPECT_EQ(Interstitial(), test.Interstitial);
        EXPECT_EQ(Reward(), test.Reward);
        EXPECT_EQ(Views(), test.Views);
        EXPECT_EQ(log.Entries().size() > 2, test.Answer == AdvertAnswer::Throw);
    }
}

/// Whoever takes a call meanwhile, or follows the advert into a shop, still gets his reward.
TEST_F(AdvertStack, GivesUpAnAdvertThatNeverEndsButNotAPlayerWhoIsAway)
{
    MoravelSdk::Current().Behaviour.Adverts = AdvertAnswer::NeverEnd;
    std::string answer;
    ads.ShowRewarded(AdsPlacement::Revive, [&](bool success) { answer += success ? "+" : "-"; });
    EXPECT_EQ(Reward(), "-") << "one at a time";
    EXPECT_EQ(Interstitial(), "+") << "and nothing beside it";
    // Time without focus isn't counted against the advert, so 1000 seconds change nothing. After
    // the return the wait stops 5 seconds short of the limit and then goes 5 beyond it.
    application.SetFocus(false);
    Wait(1000);
    EXPECT_EQ(answer, "");
    application.SetFocus(true);
    Wait(GuardedAdsService::LongestSeconds - 5);
    EXPECT_EQ(answer, "");
    Wait(10);
    EXPECT_EQ(answer, "-");
    MoravelSdk::Current().Behaviour.Adverts = AdvertAnswer::Watch;
    EXPECT_EQ(Reward(), "(+)");
}

TEST_F(AdvertStack, PassesGrowAtTheirEndAndRunOut)
{
    using std::chrono::days;
    int changes = 0;
    const Subscription count = pass.Changed.Subscribe([&] { changes++; });
    {
        // Holds back Changed until the scope ends, so two extensions are heard as one.
        const NotificationDeferral deferral = pass.DeferNotifications();
        EXPECT_TRUE(pass.TryExtend(days(7)));
        EXPECT_TRUE(pass.TryExtend(days(7)));
        EXPECT_EQ(changes, 0);
    }
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(pass.Remaining(), days(14));
    EXPECT_FALSE(pass.CanExtend(TimeSpan(0)));
    EXPECT_FALSE(pass.TryExtend(LastTick));
    clock.DebugOffset = days(15);
    EXPECT_FALSE(pass.IsActive());
    // The pass ended a day ago and starts anew from now; adding to the old end would leave 6 days.
    EXPECT_TRUE(pass.TryExtend(days(7)));
    EXPECT_EQ(pass.Remaining(), days(7));
}

} // namespace
