/*
 * Checks authored wind settings: GetFault tests the common values, then each weather through
 * FaultOf, and returns the first fault as text. The Mark methods limit the probabilities to
 * between 0 and 1.
 */
#include "game/combat/wind/WindConfig.h"

#include <cmath>
#include <fmt/format.h>

namespace KV
{

// From 5 to 12 gives 12, from -10 to -4 gives 10. From -8 to 3 gives only 3, because a minimum
// strength must be reachable on whichever side the wind blows.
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

/// Empty when all is well.
static std::string FaultOf(const WindWeatherConfig& weather, float most)
{
    const RangeValue& range = weather.StrengthDegrees;
    const float least = weather.MinimumStrengthMagnitudeDegrees;
    const float supported = WindWeatherConfig::SupportedMagnitude(range.Min(), range.Max());
    // The conditions are written as negations so that NaN, for which each comparison is false,
    // counts as a fault.
    if (!(weather.Weight > 0 && std::isfinite(weather.Weight))) return "Weight must be positive";
    if (!(range.Min() >= -most && range.Max() <= most))
        return fmt::format("StrengthDegrees must lie between {} and {}", -most, most);
    if (!(least >= 0 && least <= supported))
        return fmt::format("MinimumStrengthMagnitudeDegrees must lie between 0 and {}", supported);
    return weather.StrengthChangeDegrees.Min() >= 0 ? "" : "StrengthChangeDegrees can't be negative";
}

std::string WindConfig::GetFault() const
{
    const float most = MaximumYawDeflectionDegrees;
    if (!(most > 0 && most < 90)) return "the wind's MaximumYawDeflectionDegrees must lie between 0 and 90";
    if (!(ReferenceDeflectionDistance > 0)) return "the wind's ReferenceDeflectionDistance must be positive";
    if (Weathers.empty()) return "the wind has no weather";
    for (std::size_t i = 0; i < Weathers.size(); i++)
    {
        // A null entry is a fault as well; weathers are counted from 1 in the message.
        const std::string fault = Weathers[i] ? FaultOf(*Weathers[i], most) : "it is missing";
        if (!fault.empty()) return fmt::format("weather {}: {}", i + 1, fault);
    }
    return "";
}

} // namespace KV
