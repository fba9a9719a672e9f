/*
 * Sends each report to the publisher's SDK and writes it to the log. Tutorial, screen and some
 * level reports then go on to TrackFunnel, which joins them with the current level number and
 * looks for a milestone in the config. TrackLevelInit sets that number, so it has to come before
 * the other reports of a battle. The last step reached is kept in the preferences; until
 * OnEntryPointLoading has read it, no milestone is told.
 */
#include "game/core/analytics/AnalyticsService.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/host/Application.h"
#include "partners/MoravelSdk.h"

#include <boost/json/object.hpp>
#include <boost/json/value.hpp>
#include <fmt/format.h>

namespace KV
{

using Partners::MoravelSdk;

namespace
{

constexpr std::string_view FunnelName = "base_funnel";
// The saved progress lies under this key; under another name the stored step would no longer be
// found.
constexpr std::string_view FunnelKey = "AnalyticsFunnelStepIndex";

void LogReport(std::string_view name, std::string_view data = {})
{
    // The space before the data is written only if there is data, so a bare name ends with its
    // full stop.
    Log::Info(fmt::format("<color=blue>[Analytics]</color> <b>{}</b>.{}{}", name, data.empty() ? "" : " ", data));
}

void LogChange(std::string_view name, int delta, int before, std::string_view place)
{
    // Spending 30 out of 100 gives "Before: 100, Delta: -30" and the place; the sign is kept here,
    // unlike in the SDK calls.
    LogReport(name, fmt::format("Before: {}, Delta: {}, Place: {}", before, delta, place));
}

int WholeSeconds(float seconds)
{
    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    return ToInt32(RoundHalfEven(seconds));
}

/// One object with the members of both.
std::string Merge(std::string_view data, std::string_view meta)
{
    JsonValue merged = ParseTree(data);
    for (const auto& [name, value] : ParseTree(meta).as_object())
        merged.as_object()[name] = value;
    return WriteTree(merged);
}

} // namespace

Task<> AnalyticsService::OnEntryPointLoading()
{
    // Steps reached in earlier sessions count as told, so TrackFunnel looks only at those after
    // them.
    lastStep = ToInt32(Application::Current().Preferences().Number(FunnelKey));
    hasFunnel = true;
    co_return;
}

// Looks for the report among the milestones not yet reached and tells at most one per call. The
// report "TutorialStep_Intro_Move" in level 3 has to stand in the config as
// "TutorialStep_Intro_Move_3".
void AnalyticsService::TrackFunnel(std::string_view report)
{
    if (!hasFunnel) return;
    const std::string id = fmt::format("{}_{}", report, levelNumber);
    // Runs from the last step back to the one after `lastStep`, so the latest match wins when an
    // id occurs twice. With 5 steps, `lastStep` 2 and a match at 4, it tries 5 and 4 and tells 4;
    // step 3 is then passed over for good. Steps count from 1, hence the index step - 1.
    for (int step = ToInt32(config.FunnelSteps.size()); step > lastStep; --step)
    {
        const AnalyticsConfig::FunnelStep& milestone = config.FunnelSteps[step - 1];
        // A milestone without a name is skipped and doesn't move `lastStep`.
        if (milestone.EventId != id || milestone.StepName.empty()) continue;
        // Goes straight to the SDK: this class's own TrackTutorialStep would call TrackFunnel
        // again.
        MoravelSdk::Current().TrackTutorialStep(FunnelName, milestone.StepName);
        LogReport("TrackFunnel", milestone.StepName);
        lastStep = step;
        Preferences& preferences = Application::Current().Preferences();
        preferences.SetNumber(FunnelKey, step);
        // Flushed at once, so that the step isn't told again after the program ends abruptly.
        return preferences.Flush();
    }
}

void AnalyticsService::TrackApplicationLoad()
{
    MoravelSdk::Current().TrackApplicationLoaded();
    LogReport("ApplicationLoaded");
}

void AnalyticsService::TrackCustomEvent(std::string_view id, const std::string& data)
{
    MoravelSdk::Current().TrackEvent(id, data);
    LogReport("CustomEvent", fmt::format("Event: {}, Data: {}", id, data));
}

// For a TagEvent this overload wins over the template in the header, as a plain function does on
// an equal match. Its five values go to the SDK one by one, and JSON is made only for the log.
void AnalyticsService::TrackEvent(std::string_view id, const TagEvent& event)
{
    MoravelSdk::Current().TrackTagEvent(id, event.Tag, event.EventParam1, event.EventParam2, event.EventExtra1,
                                        event.EventExtra2);
    LogReport("CustomEvent", fmt::format("Event: {}, Data: {}", id, WriteJson(event, Json::Report)));
}

void AnalyticsService::TrackRewardedOffer(std::string_view placement, std::string_view extra)
{
    MoravelSdk::Current().TrackRewardedOffer(placement, extra, Partners::EventLimit::Enabled);
    LogReport("RewardedOffer", fmt::format("Placement: {}, Data: {}", placement, extra));
}

void AnalyticsService::TrackTutorialStep(std::string_view tutorial, std::string_view step)
{
    MoravelSdk::Current().TrackTutorialStep(tutorial, step);
    LogReport("TutorialStep", fmt::format("{}, {}", tutorial, step));
    // The report holds both names, so steps of the same name in two tutorials are different
    // milestones.
    TrackFunnel(fmt::format("TutorialStep_{}_{}", tutorial, step));
}

void AnalyticsService::TrackTutorialCompleted(std::string_view tutorial)
{
    // The SDK call takes no name; which tutorial it was shows only in the log and in the funnel
    // report.
    MoravelSdk::Current().TrackTutorialCompleted();
    LogReport("TutorialCompleted", tutorial);
    TrackFunnel(fmt::format("TutorialCompleted_{}", tutorial));
}

void AnalyticsService::TrackClick(std::string_view screen, std::string_view element)
{
    MoravelSdk::Current().TrackClick(screen, element);
    LogReport("TrackClick", fmt::format("{} : {}", screen, element));
}

void AnalyticsService::TrackScreen(std::string_view screen)
{
    MoravelSdk::Current().TrackScreen(screen);
    LogReport("TrackScreen", screen);
    // The bare screen name is the report: "Shop" in level 2 matches a milestone "Shop_2".
    TrackFunnel(screen);
}

// Unlike a screen, a feature is not looked up among the milestones.
void AnalyticsService::TrackFeatureUsage(std::string_view feature)
{
    MoravelSdk::Current().TrackScreen(feature);
    LogReport("TrackFeatureUsage", feature);
}

// ---- Currencies

void AnalyticsService::TrackSoftChange(int delta, int before, std::string_view place)
{
    // Income and spending are separate SDK calls, both with a positive amount: -30 is sent as an
    // outcome of 30. A delta of 0 is only logged.
    if (delta > 0) MoravelSdk::Current().TrackSoftIncome(delta, before, place);
    // Widened before the sign is turned, because the lowest int, -2147483648, has no positive
    // counterpart in 32 bits.
    if (delta < 0) MoravelSdk::Current().TrackSoftOutcome(-std::int64_t(delta), before, place);
    LogChange("TrackSoftChange", delta, before, place);
}

void AnalyticsService::TrackHardChange(int delta, int before, std::string_view place)
{
    if (delta > 0) MoravelSdk::Current().TrackHardIncome(delta, before, place);
    if (delta < 0) MoravelSdk::Current().TrackHardOutcome(-std::int64_t(delta), before, place);
    LogChange("TrackHardChange", delta, before, place);
}

void AnalyticsService::TrackCustomCurrencyChange(std::string_view currency, int delta, int before,
                                                 std::string_view place)
{
    MoravelSdk& sdk = MoravelSdk::Current();
    // The direction is part of the event's name: a currency "gem" gives "gem_income" or
    // "gem_outcome".
    if (delta > 0) sdk.TrackEvent(fmt::format("{}_income", currency), delta, before, place);
    if (delta < 0) sdk.TrackEvent(fmt::format("{}_outcome", currency), -std::int64_t(delta), before, place);
    LogChange(fmt::format("Track{}Change", currency), delta, before, place);
}

// ---- Levels

void AnalyticsService::TrackLevelInit(int number)
{
    // Set before TrackFunnel, so that "LevelInit" itself already carries the new number.
    levelNumber = number;
    TrackFunnel("LevelInit");
}

void AnalyticsService::TrackLevelStart(std::string_view name, int number, std::string_view meta,
                                       std::string_view context)
{
    MoravelSdk::Current().TrackLevelStarted(name, number, 0, meta, 0, {}, context);
    LogReport("TrackLevelStart", fmt::format("{}, {}, {}, {}", name, number, meta, context));
    // The milestone uses the number kept by TrackLevelInit, not the `number` given here.
    TrackFunnel("LevelStarted");
}

void AnalyticsService::TrackLevelCompletion(std::string_view name, int number, float seconds, std::string_view data,
                                            std::string_view meta, std::string_view context)
{
    // Rounded once, so the SDK and the log show the same duration.
    const int whole = WholeSeconds(seconds);
    MoravelSdk::Current().TrackLevelCompleted(name, number, 0, data, whole, meta, context);
    LogReport("TrackLevelCompletion", fmt::format("{}, {}, {}, {}, {}, {}", name, number, whole, data, meta, context));
    TrackFunnel("LevelCompleted");
}

// A lost level reaches the SDK and the log but is no milestone. The reason is sent as its marked
// text, "app_quit" or "defeat".
void AnalyticsService::TrackLevelFail(std::string_view name, int number, float seconds, GameFailReason reason,
                                      std::string_view data, std::string_view meta, std::string_view context)
{
    const int whole = WholeSeconds(seconds);
    const std::string merged = Merge(data, meta);
    MoravelSdk::Current().TrackLevelFailed(name, number, 0, EnumText(reason), whole, merged, context);
    LogReport("TrackLevelFail",
              fmt::format("{}, {}, {}, {}, {}, {}", name, number, EnumText(reason), whole, merged, context));
}

// The reports on extra levels neither change `levelNumber` nor call TrackFunnel, so these battles
// leave the campaign's milestones alone.
void AnalyticsService::TrackLevelExtraStart(std::string_view tag, int number, std::string_view meta,
                                            std::string_view context)
{
    MoravelSdk::Current().TrackExtraLevelStarted(tag, number, meta, {}, context);
    LogReport("TrackLevelExtraStart", fmt::format("{}, {}, {}, {}", tag, number, meta, context));
}

void AnalyticsService::TrackLevelExtraCompletion(std::string_view tag, int number, std::string_view data,
                                                 std::string_view meta, std::string_view context)
{
    MoravelSdk::Current().TrackExtraLevelCompleted(tag, 0, number, data, meta, context);
    LogReport("TrackLevelExtraCompletion", fmt::format("{}, {}, {}, {}, {}", tag, number, data, meta, context));
}

void AnalyticsService::TrackLevelExtraFail(std::string_view tag, int number, GameFailReason reason,
                                           std::string_view data, std::string_view meta, std::string_view context)
{
    const std::string merged = Merge(data, meta);
    MoravelSdk::Current().TrackExtraLevelFailed(tag, 0, number, EnumText(reason), merged, context);
    LogReport("TrackLevelExtraFail", fmt::format("{}, {}, {}, {}, {}", tag, number, EnumText(reason), merged, context));
}

} // namespace KV
