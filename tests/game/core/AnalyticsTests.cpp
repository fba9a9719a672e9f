/*
 * Checks the exact texts that reach the publisher, and the funnel, which tells a configured
 * milestone at most once. Reports go in through AnalyticsService and are read back from the SDK's
 * list, where a position kept by the test marks what has been seen. The funnel test runs two
 * applications on one data folder to show that progress is saved.
 */
#include "engine/host/Application.h"
#include "game/core/analytics/AnalyticsService.h"
#include "partners/MoravelSdk.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

// Described to Boost below so that its members can be walked through. They are sent in snake case,
// and TotalCards, being empty, is left out of the report.
struct ChestEarned
{
    int ChestIndex = 2;
    std::string Round = "ad";
    std::optional<int> TotalCards;
};
BOOST_DESCRIBE_STRUCT(ChestEarned, (), (ChestIndex, Round, TotalCards))

/// What the publisher has heard since the last call, without the time.
std::vector<std::string> TakeReports(std::size_t& seen)
{
    std::vector<std::string> news;
    const auto& all = Partners::MoravelSdk::Current().RecentReports();
    // Cuts off what stands before the name, the time among it. A report without a name would make
    // substr throw.
    for (; seen < all.size(); ++seen)
        news.push_back(all[seen].substr(all[seen].find("\"Name\"")));
    return news;
}

TEST(Analytics, TellsThePublisherWhatEachReportIsMadeOf)
{
    const Application application;
    const AnalyticsConfig config;
    AnalyticsService analytics(config);
    std::size_t seen = 0;

    // A loss of 5 is sent as a SoftOutcome with a positive amount, and a change of 0 isn't sent at
    // all. A completion keeps its first two documents apart as Data and Meta; a failure merges
    // them into Data.
    const struct
    {
        std::function<void()> Report;
        std::string Expected;
    } cases[] = {
        {[&] { analytics.TrackEvent("daily_chest_earned", ChestEarned()); },
         R"("Name":"Event","Event":"daily_chest_earned","Data":{"chest_index":2,"round":"ad"}})"},
        {[&] { analytics.TrackEvent("card_grant", TagEvent{"daily_chest", 5, 10, "Cluster", "3"}); },
         R"("Name":"TagEvent","Event":"card_grant","Tag":"daily_chest","Param1":5,"Param2":10,"Extra1":"Cluster","Extra2":"3"})"},
        {[&] { analytics.TrackSoftChange(-5, 20, "upgrade"); },
         R"("Name":"SoftOutcome","Amount":5,"Total":20,"Place":"upgrade"})"},
        {[&] { analytics.TrackSoftChange(0, 20, "upgrade"); }, ""},
        {[&] { analytics.TrackLevelCompletion("Quarry", 3, 2.5f, R"({"player_shots":4})", R"({"wins":1})", "{}"); },
         R"("Name":"LevelCompleted","Level":"Quarry","LevelNumber":3,"Score":0,"Data":{"player_shots":4},)"
         R"("Seconds":2,"Meta":{"wins":1},"Context":{}})"},
        {[&] {
             // Seconds are rounded with halves going to the even neighbour: 3.5 becomes 4, while
             // 2.5 above becomes 2.
             analytics.TrackLevelFail("Quarry", 3, 3.5f, GameFailReason::ApplicationQuit, R"({"player_shots":4})",
                                      R"({"wins":1})", "{}");
         },
         R"("Name":"LevelFailed","Level":"Quarry","LevelNumber":3,"Score":0,"Reason":"app_quit","Seconds":4,)"
         R"("Data":{"player_shots":4,"wins":1},"Context":{}})"},
    };

    for (const auto& test : cases)
    {
        test.Report();
        EXPECT_EQ(TakeReports(seen), test.Expected.empty() ? std::vector<std::string>() : std::vector{test.Expected});
    }
}

TEST(Analytics, TellsEachMilestoneOnceAndNoneAfterALaterOne)
{
    AnalyticsConfig config;
    config.FunnelSteps = {
        {"LevelInit_1", "first"}, {"LevelStarted_1", ""}, {"TutorialStep_Aim_Fire_1", "fired"}, {"LevelInit_2", "2nd"}};
    const TemporaryFolder data;
    std::size_t seen = 0;
    // The text searched for is 21 characters long, so what gets added is the step's name with the
    // closing brace.
    const auto steps = [&] {
        std::string names;
        for (const std::string& report : TakeReports(seen))
            if (const auto at = report.find(R"("base_funnel","Step":)"); at != std::string::npos)
                names += report.substr(at + 21);
        return names;
    };
    {
        const Application application({{"data", data.Path().string()}});
        AnalyticsService analytics(config);
        analytics.TrackLevelInit(1);
        EXPECT_EQ(steps(), ""); // the progress isn't loaded yet
        analytics.OnEntryPointLoading().Result();
        analytics.TrackLevelStart("Meadow", 1, "{}", "{}");
        EXPECT_EQ(steps(), "");
        analytics.TrackTutorialStep("Aim", "Fire");
        analytics.TrackTutorialStep("Aim", "Fire");
        analytics.TrackLevelInit(1);
        EXPECT_EQ(steps(), R"("fired"})");
    }
    const Application application({{"data", data.Path().string()}});
    AnalyticsService analytics(config);
    analytics.OnEntryPointLoading().Result();
    // The second application starts with an empty list of reports, but the progress comes from the
    // folder: a later step was reached, so level 1 is silent and level 2 is told.
    seen = 0;
    analytics.TrackLevelInit(1);
    analytics.TrackLevelInit(2);
    EXPECT_EQ(steps(), R"("2nd"})");
}

} // namespace
