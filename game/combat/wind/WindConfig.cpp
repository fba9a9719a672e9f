#include "game/combat/wind/WindConfig.h"

#include <cmath>

namespace KV::Skarnhold
{

float WindWeatherConfig::SupportedMagnitude(float least, float most)
{
    if (least >= 0) return std::max(most, 0.f);
    return most > 0 ? std::min(-least, most) : -least;
}

void WindWeatherConfig::Mark(Marks<WindWeatherConfig>& marks)
{
    marks[&WindWeatherConfig::StrengthChangeProbability].Range(0, 1);
}

void WindSettings::Mark(Marks<WindSettings>& marks)
{
    marks[&WindSettings::WindyLevelProbability].Range(0, 1);
}

static bool IsValid(const WindWeatherConfig& weather, float most)
{
    const RangeValue& range = weather.StrengthDegrees;
    const float magnitude = weather.MinimumStrengthMagnitudeDegrees;
    return std::isfinite(weather.Weight) && weather.Weight > 0 && range.Min() >= -most && range.Max() <= most &&
           magnitude >= 0 && magnitude <= WindWeatherConfig::SupportedMagnitude(range.Min(), range.Max()) &&
           weather.StrengthChangeDegrees.Min() >= 0;
}

std::string WindConfig::GetFault() const
{
    const float most = MaximumYawDeflectionDegrees;
    if (!(most > 0 && most < 90)) return "MaximumYawDeflectionDegrees must lie between 0 and 90";
    if (!(ReferenceDeflectionDistance > 0)) return "ReferenceDeflectionDistance must be positive";
    if (Weathers.empty()) return "there is no weather";
    for (const auto& weather : Weathers)
        if (!weather || !IsValid(*weather, most)) return "a weather leaves its limits";
    return "";
}

} // namespace KV::Skarnhold
