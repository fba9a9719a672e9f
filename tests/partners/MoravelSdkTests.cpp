/*
 * Drives the adverts, banner, consent and analytics of MoravelSdk inside an Application whose time
 * the tests advance with Step. A test builds the Application first, takes the shared SDK from
 * Current(), sets its Behaviour to choose how adverts turn out, and then steps until a callback, a
 * dialog or a file shows the result. Advert results arrive in a later Step, so the tests check
 * that nothing has come before it as well as what has come after. Where stored decisions matter,
 * the data folder is prepared beforehand or handed to a second Application.
 */
#include "engine/core/Errors.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/render/Picture.h"
#include "partners/MoravelSdk.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Partners;

namespace
{

// Needs an Application that is already built. The first test finds the SDK ready between 0.2 and
// 0.3 seconds after Start, so a step of half a second is enough to get past that point.
MoravelSdk& StartSdk(Application& application)
{
    MoravelSdk& sdk = MoravelSdk::Current();
    sdk.Start({.AppKey = "key", .DisableAutoBanner = true});
    application.Step(0.5);
    return sdk;
}

TEST(MoravelSdk, GetsReadyAndReadsItsDocumentsFromTheRemoteFolder)
{
    const TemporaryFolder remote;
    WriteFile(remote.Path() / "Pvp.json", R"({"Version":2})");
    // One byte more than 1 MiB, 1,048,577 in all. Such a document stays empty and is logged, but
    // it doesn't keep the SDK from getting ready.
    WriteFile(remote.Path() / "Wind.json", std::string((1 << 20) + 1, ' '));
    WriteFile(remote.Path() / "Other.json", "{}");
    Application application({{"remote-folder", remote.Path().string()}});
    MoravelSdk& sdk = MoravelSdk::Current();
    const LogCapture log;
    sdk.Start({.AppKey = "key"});
    application.Step(0.2);
    EXPECT_FALSE(sdk.IsInitialized());
    EXPECT_EQ(sdk.GameConfig().Pvp, "");
    // The steps add up to 0.3 seconds here. The documents appear together with the ready state, so
    // whoever reads GameConfig() earlier gets empty strings.
    application.Step(0.1);
    EXPECT_TRUE(sdk.IsInitialized());
    EXPECT_EQ(sdk.GameConfig().Pvp, R"({"Version":2})");
    EXPECT_EQ(sdk.GameConfig().Wind, "");
    // There is no Game.json in the folder: a missing document is an empty string, not an error.
    EXPECT_EQ(sdk.GameConfig().Game, "");
    EXPECT_TRUE(log.Contains("too large"));
}

TEST(MoravelSdk, StaysAsleepWithoutAnAppKey)
{
    Application application;
    const LogCapture log;
    MoravelSdk::Current().Start({});
    application.Step(100);
    EXPECT_FALSE(MoravelSdk::Current().IsInitialized());
    EXPECT_TRUE(log.Contains("no app key"));
}

TEST(MoravelSdk, ReportsTheEndOfARewardedAdvertOnceAndInALaterFrame)
{
    const struct
    {
        std::string_view Name;
        AdvertAnswer Answer;
        bool IsAvailable;
        double Seconds; // from the start to the report, with the button pressed after two
        bool IsEarned;
    } cases[] = {
        {"watched", AdvertAnswer::Watch, true, 0, true},
        {"skipped", AdvertAnswer::Skip, true, 0, false},
        {"closed too early", AdvertAnswer::Ask, true, 2, false},
        {"none there", AdvertAnswer::Watch, false, 0, false},
    };

    for (const auto& [name, answer, isAvailable, seconds, isEarned] : cases)
    {
        Application application;
        MoravelSdk& sdk = StartSdk(application);
        sdk.Behaviour.Adverts = answer;
        sdk.Behaviour.HasAdverts = isAvailable;
        std::vector<bool> reports;
        sdk.ShowRewarded("ad_rewarded_revive", [&](bool success) { reports.push_back(success); });
        EXPECT_TRUE(reports.empty()) << name;
        // Only the advert that asks the player has a dialog to press. While it is open, no
        // interstitial is available.
        if (seconds > 0)
        {
            application.Step(seconds);
            EXPECT_TRUE(reports.empty()) << name;
            EXPECT_FALSE(sdk.IsInterstitialAvailable("ad_interstitial_level")) << name;
            EXPECT_TRUE(SystemDialogs::Current().Press("Close")) << name;
            EXPECT_TRUE(reports.empty()) << name;
        }
        // Pressing the button doesn't call back by itself; the report needs this further step.
        application.Step(0.1);
        // Ten more seconds give a second report the time to turn up. Comparing the whole vector
        // then proves that there was exactly one.
        application.Step(10);
        EXPECT_EQ(reports, std::vector{isEarned}) << name;

        // Whoever has just seen one is spared those that he didn't ask for.
        EXPECT_EQ(sdk.IsInterstitialAvailable("ad_interstitial_level"), isAvailable && !isEarned) << name;
        // Once the pause is over, only HasAdverts counts: "watched" changes from false to true,
        // while "none there" stays false.
        application.Step(sdk.Behaviour.InterstitialPause);
        EXPECT_EQ(sdk.IsInterstitialAvailable("ad_interstitial_level"), isAvailable) << name;
    }
}

TEST(MoravelSdk, EarnsTheRewardOfAnAdvertThatRunsToItsEndAndNeedsTimeForTheNext)
{
    Application application;
    MoravelSdk& sdk = StartSdk(application);
    std::vector<bool> reports;
    sdk.ShowRewarded("a", [&](bool success) { reports.push_back(success); });
    // 49 steps of 0.1 make 4.9 seconds, and the advert is still running. The two steps after the
    // loop take it to 5.1, by which time it has ended and reported.
    for (int i = 0; i < 49; i++)
        application.Step(0.1);
    EXPECT_TRUE(reports.empty());
    application.Step(0.1);
    application.Step(0.1);
    EXPECT_EQ(reports, std::vector{true});
    EXPECT_FALSE(sdk.IsRewardedAvailable("a"));
    application.Step(2);
    EXPECT_TRUE(sdk.IsRewardedAvailable("a"));
}

TEST(MoravelSdk, FailsEachCallAboutAdvertsWhenToldTo)
{
    Application application;
    MoravelSdk& sdk = StartSdk(application);
    sdk.Behaviour.Adverts = AdvertAnswer::Throw;
    EXPECT_THROW(sdk.ShowInterstitial("a", {}), Error);
    EXPECT_THROW(sdk.ShowRewarded("a", {}), Error);
    EXPECT_THROW(sdk.ShowBanner(), Error);
    EXPECT_THROW(sdk.HideBanner(), Error);
    EXPECT_THROW(sdk.EnablePremium(), Error);
    // The call above threw before premium took effect, so a failed call leaves the state as it
    // was.
    EXPECT_FALSE(sdk.IsPremium());
}

TEST(MoravelSdk, HoldsTheCallbackOfAnAdvertThatNeverEnds)
{
    Application application;
    MoravelSdk& sdk = StartSdk(application);
    sdk.Behaviour.Adverts = AdvertAnswer::NeverEnd;
    // Counts the calls by its value and the living copies of the callback by its use count: one
    // owner is this variable, the other the callback that the SDK still holds. A count of 1 would
    // mean that it was dropped.
    const auto waiter = std::make_shared<int>(0);
    EXPECT_TRUE(sdk.ShowInterstitial("a", [waiter] { ++*waiter; }));
    application.Step(1000);
    EXPECT_EQ(*waiter, 0);
    EXPECT_EQ(waiter.use_count(), 2);
}

TEST(MoravelSdk, ShowsABannerThatWasAskedForBeforeItWasReady)
{
    Application application({{"display", "offscreen"}});
    MoravelSdk& sdk = MoravelSdk::Current();
    sdk.Start({.AppKey = "key", .DisableAutoBanner = true});
    sdk.ShowBanner();
    // Draws a frame, then looks at a pixel near the corner, where a strong red means the banner.
    // Each call also moves the time on by 0.02 seconds.
    const auto isDrawn = [&] {
        application.Step(0.02);
        return CaptureFrame().At(5, 5).r > 200;
    };
    EXPECT_EQ(sdk.BannerHeight(), 0);
    EXPECT_FALSE(isDrawn());
    application.Step(0.5);
    EXPECT_GT(sdk.BannerHeight(), 0);
    EXPECT_TRUE(isDrawn());
    sdk.EnablePremium();
    EXPECT_FALSE(isDrawn());
}

TEST(MoravelSdk, KeepsWhatThePlayerDecidedAndReportsNothingWithoutConsent)
{
    // Lives outside the block, so the second Application finds what the first one left.
    const TemporaryFolder data;
    {
        Application application({{"data", data.Path().string()}});
        MoravelSdk& sdk = StartSdk(application);
        sdk.TrackSoftIncome(5, 10, "level_reward");
        sdk.TrackEvent("tank_offer", R"({"vehicle_id":"Gecko","price":1.5})");
        // The answer tells whether the popup had been shown before this call: false at first, then
        // true.
        EXPECT_FALSE(sdk.ShowRatePopup());
        EXPECT_TRUE(sdk.ShowRatePopup());
        application.Step(1);
        sdk.RevokeConsent();
        sdk.TrackScreen("Shop");
        // The two reports from before the consent was revoked; the screen tracked after it isn't
        // added.
        EXPECT_EQ(sdk.RecentReports().size(), 2u);
    }
    const std::string written = ReadFile(data.Path() / "partners" / "analytics.jsonl").value();
    EXPECT_NE(written.find(R"("Name":"SoftIncome","Amount":5,"Total":10,"Place":"level_reward"})"), std::string::npos)
        << written;
    // The data of an event is embedded as a JSON object, not as a quoted string with escapes.
    EXPECT_NE(written.find(R"("Event":"tank_offer","Data":{"vehicle_id":"Gecko","price":1.5}})"), std::string::npos)
        << written;
    Application application({{"data", data.Path().string()}});
    EXPECT_TRUE(MoravelSdk::Current().IsRatePopupShown());
    EXPECT_FALSE(MoravelSdk::Current().HasConsent());
}

TEST(MoravelSdk, GoesOnWhenItsFolderCannotBeWritten)
{
    Application application;
    MoravelSdk& sdk = StartSdk(application);
    // A file takes the name that the SDK needs for its folder, so nothing can be stored below it.
    // The decisions must still hold in memory.
    WriteFile(application.DataFolder() / "partners", "in the way");
    const LogCapture log;
    sdk.EnablePremium();
    EXPECT_TRUE(sdk.IsPremium());
    EXPECT_FALSE(sdk.ShowRatePopup());
    EXPECT_TRUE(SystemDialogs::Current().Press("Later"));
    sdk.RevokeConsent();
    EXPECT_FALSE(sdk.HasConsent());
    EXPECT_TRUE(SystemDialogs::Current().Press("Refuse"));
    EXPECT_TRUE(log.Contains("Moravel.json can't be written"));
}

TEST(MoravelSdk, SetsDamagedFilesAsideAndBeginsAnewWhenTheReportsGrowTooLong)
{
    const TemporaryFolder data;
    const std::filesystem::path partners = data.Path() / "partners";
    WriteFile(partners / "Moravel.json", "{ damaged");
    WriteFile(partners / "analytics.jsonl", std::string(5 << 20, '\n'));
    Application application({{"data", data.Path().string()}});
    {
        const LogCapture log;
        // The log is captured only after the Application was built, so the damaged file is read no
        // earlier than in this line. Consent then falls back to its default, true.
        EXPECT_TRUE(MoravelSdk::Current().HasConsent());
        EXPECT_TRUE(log.Contains("set aside"));
    }
    MoravelSdk::Current().TrackScreen("Shop");
    application.Step(1.1);
    EXPECT_TRUE(exists(partners / "Moravel.json.damaged"));
    // The old reports are moved as a whole, all 5,242,880 bytes, and the new file holds little
    // more than the one report made since.
    EXPECT_EQ(file_size(partners / "analytics.jsonl.old"), 5u << 20);
    EXPECT_LT(file_size(partners / "analytics.jsonl"), 200u);
}

} // namespace
