#include "game/core/analytics/AnalyticsService.h"

#include "engine/core/Log.h"
#include "partners/MoravelSdk.h"

#include <fmt/format.h>

namespace KV
{

using Partners::MoravelSdk;

namespace
{

void LogReport(std::string_view name, std::string_view data = {})
{
    Log::Info(fmt::format("<color=blue>[Analytics]</color> <b>{}</b>.{}{}", name, data.empty() ? "" : " ", data));
}

void LogChange(std::string_view name, int delta, int before, std::string_view place)
{
    LogReport(name, fmt::format("Before: {}, Delta: {}, Place: {}", before, delta, place));
}

} // namespace

void AnalyticsService::TrackApplicationLoad()
{
    MoravelSdk::Current().TrackApplicationLoaded();
    LogReport("ApplicationLoaded");
}

void AnalyticsService::TrackSoftChange(int delta, int before, std::string_view place)
{
    if (delta > 0) MoravelSdk::Current().TrackSoftIncome(delta, before, place);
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
    if (delta > 0) sdk.TrackEvent(fmt::format("{}_income", currency), delta, before, place);
    if (delta < 0) sdk.TrackEvent(fmt::format("{}_outcome", currency), -std::int64_t(delta), before, place);
    LogChange(fmt::format("Track{}Change", currency), delta, before, place);
}

} // namespace KV
