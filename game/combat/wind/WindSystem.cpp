/*
 * Decides whether a level has wind, draws its weather and lets its strength wander from turn to
 * turn. Initialize settles the limits and the axis, then draws; later player turns may move the
 * raw strength by a step. GetGameplayStrength turns the raw strength into what blows, and Publish
 * gives that to the runtime channel and the observable state. CreateShotSnapshot reads the
 * published state, so shots meet the same wind that listeners see.
 */
#include "game/combat/wind/WindSystem.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/physics/Physics.h"
#include "game/combat/wind/Horizon.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr float FallbackReferenceDeflectionDistance = 1;
constexpr float MaximumModelYawDeflectionDegrees = 89.9f;
constexpr float DirectionEpsilon = 0.0001f;

// Chances of 0 and 1 are certain and draw no random number.
bool Roll(float probability)
{
    if (probability <= 0) return false;
    return probability >= 1 || probability > Random::Current().Value();
}

} // namespace

WindSystem::WindSystem(const EffectiveWindSettings& settings, const ShootingConfig& shooting,
                       const RestrictionsProcessor& restrictions, const LevelConfigurator& level)
    : settings(settings), shooting(shooting), restrictions(restrictions), level(level)
{}

void WindSystem::Warn(std::string_view text) const
{
    Log::Warning(text, &settings);
}

void WindSystem::Initialize()
{
    referenceDeflectionDistance = settings.ReferenceDeflectionDistance;
    // Written as a negation so that NaN takes the fallback too.
    if (!(referenceDeflectionDistance > 0))
    {
        referenceDeflectionDistance = FallbackReferenceDeflectionDistance;
        Warn("Wind reference deflection distance must be positive. The minimum runtime value will be used.");
    }
    effectiveMaximumYawDeflection = FindMaximum();
    worldWindAxis = FindAxis();
    // Publishes a calm wind that already carries the maximum and the reference distance, so these
    // are known even if the level gets no wind. They must be found before this.
    Publish(0);
    if (!IsAvailable()) return;

    isFeatureActive = true;
    // From here on the feature shows as active, even when the roll leaves the level calm.
    Publish(0);
    if (!Roll(settings.WindyLevelProbability)) return;
    const WindWeatherConfig* weather = DrawWeather();
    if (!weather)
    {
        Warn("Wind is enabled for the level, but its effective settings contain no weather with a positive weight.");
        return;
    }
    TakeWeather(*weather);
    // Set only once a weather is taken: OnPlayerTurnStarted relies on this flag to know that the
    // ranges are filled.
    isWindyLevel = true;
    currentRawStrength = rawStrength.GetRandom();
    Publish(GetGameplayStrength());
}

float WindSystem::FindMaximum() const
{
    const float configured = std::max(0.f, settings.MaximumYawDeflectionDegrees);
    // The wind must be one that can be aimed against to both sides, so the narrower side counts:
    // yaw limits of -15 and 30 bring a configured 20 down to 15. Limits from 0 to 30 give 0, and
    // then IsAvailable refuses the wind.
    const float halfRange = std::max(0.f, std::min(shooting.YawLimit.Max(), -shooting.YawLimit.Min()));
    const float maximum = std::min({configured, halfRange, MaximumModelYawDeflectionDegrees});
    if (configured > maximum)
        Warn(fmt::format("Wind maximum reference-distance deflection is clamped from {0} to {1} degrees by the "
                         "effective yaw and trajectory model limits.",
                         configured, maximum));
    return maximum;
}

Vec3 WindSystem::FindAxis() const
{
    const Vec3 up = UpAgainst(Physics::Current().Gravity());
    const Vec3 forward = LevelDirection(level.PlayerSpawn()->AimForward(), up);
    // This is the right of a player who looks along the spawn's aim, so positive strengths blow to
    // the right. CreateShotSnapshot uses the same order in its cross product; both must agree or
    // the signs flip.
    if (forward != Vec3()) return NormalizeOrZero(Cross(up, forward));
    Warn("Player spawn aim forward is parallel to gravity. World right will be used as the wind axis.");
    return Axis::Right;
}

bool WindSystem::IsAvailable() const
{
    if (!restrictions.IsPassed(shooting.YawRestrictions))
    {
        // Warns only when the settings would have allowed wind at all.
        if (settings.WindyLevelProbability > 0) Warn("Wind is disabled because yaw aiming is disabled.");
        return false;
    }
    return effectiveMaximumYawDeflection > 0 && restrictions.IsPassed(settings.ActivityRestrictions);
}

// Draws in proportion to weight: with weights 1 and 3 the total is 4, so 0.5 takes the first and
// 2.5 the second. Null entries and weights that aren't positive are left out of both loops.
// Returns null when nothing remains.
const WindWeatherConfig* WindSystem::DrawWeather() const
{
    float total = 0;
    for (const auto& weather : settings.Weathers)
        if (weather && weather->Weight > 0) total += weather->Weight;
    if (!(total > 0)) return nullptr;

    const float drawn = Random::Current().Range(0.f, total);
    const WindWeatherConfig* last = nullptr;
    float sum = 0;
    for (const auto& weather : settings.Weathers)
    {
        if (!weather || !(weather->Weight > 0)) continue;
        // Remembered so that a draw which reaches the total, through rounding say, still yields
        // the last weather that counts.
        last = weather.get();
        sum += weather->Weight;
        if (drawn < sum) break;
    }
    return last;
}

void WindSystem::TakeWeather(const WindWeatherConfig& weather)
{
    const RangeValue limits(-effectiveMaximumYawDeflection, effectiveMaximumYawDeflection);
    // The minimum is fitted to the clamped range, not the authored one. With a maximum of 15, a
    // range from -20 to 10 becomes -15 to 10, which supports 10, so a minimum of 12 falls to 10.
    rawStrength = {limits.Clamp(weather.StrengthDegrees.Min()), limits.Clamp(weather.StrengthDegrees.Max())};
    const float supported = WindWeatherConfig::SupportedMagnitude(rawStrength.Min(), rawStrength.Max());
    minimumStrengthMagnitude = std::clamp(weather.MinimumStrengthMagnitudeDegrees, 0.f, supported);
    const float leastChange = std::max(0.f, weather.StrengthChangeDegrees.Min());
    // Keeps the range in order even when the authored greatest change is below the least.
    strengthChange = {leastChange, std::max(leastChange, weather.StrengthChangeDegrees.Max())};
    strengthChangeProbability = weather.StrengthChangeProbability;
    WarnOf(weather, supported);
}

void WindSystem::WarnOf(const WindWeatherConfig& weather, float supported) const
{
    const float most = effectiveMaximumYawDeflection;
    if (weather.StrengthDegrees.Min() < -most || weather.StrengthDegrees.Max() > most)
        Warn(fmt::format("Selected wind weather exceeds the effective signed range of [-{0}, {0}] degrees and will be "
                         "clamped.",
                         most));
    if (weather.MinimumStrengthMagnitudeDegrees < 0 || weather.MinimumStrengthMagnitudeDegrees > supported)
        Warn("Selected wind weather has an invalid minimum strength magnitude. Runtime output will be clamped to the "
             "effective signed range.");
    if (weather.StrengthChangeDegrees.Min() < 0)
        Warn("Selected wind weather contains a negative strength change. Runtime values will be clamped to zero.");
}

void WindSystem::OnPlayerTurnStarted()
{
    // The first turn only sets the flag, as it plays with the wind that Initialize drew.
    if (!std::exchange(hasPlayerTurnStarted, true)) return;
    if (!isWindyLevel || !Roll(strengthChangeProbability)) return;
    StepRawStrength(rawStrength.GetRandom());
    Publish(GetGameplayStrength());
}

// Moves towards the target by a step within strengthChange. From 2 in a range of -10 to 10, with
// changes of 3 to 5, a target of 9 leads to 7. A target of 3 leads to 5, past it, since no step is
// smaller than the least change.
void WindSystem::StepRawStrength(float target)
{
    const float way = target - currentRawStrength;
    if (way == 0) return;
    const float room = way > 0 ? rawStrength.Max() - currentRawStrength : currentRawStrength - rawStrength.Min();
    // With less room than the least change the wind stays: at 8 of 10 and a least change of 3, it
    // can't rise.
    if (room < strengthChange.Min()) return;
    const float step = std::min(strengthChange.Clamp(std::abs(way)), room);
    currentRawStrength = rawStrength.Clamp(currentRawStrength + std::copysign(step, way));
}

// Lifts a weak wind to the minimum on its own side: with a minimum of 3, raw 1 gives 3 and raw -1
// gives -3. A raw strength of exactly 0 keeps the last side.
float WindSystem::GetGameplayStrength()
{
    if (currentRawStrength != 0) lastDirectionSign = std::copysign(1.f, currentRawStrength);
    if (!(minimumStrengthMagnitude > 0)) return currentRawStrength;
    if (lastDirectionSign == 0)
    {
        // No side is known yet, so the range decides if it lies on one side only, else chance
        // does. The choice is remembered, so later zeros don't flip the wind.
        if (rawStrength.Min() >= 0 && rawStrength.Max() > 0)
            lastDirectionSign = 1;
        else if (rawStrength.Min() < 0 && rawStrength.Max() <= 0)
            lastDirectionSign = -1;
        else
            lastDirectionSign = Random::Current().Value() < 0.5f ? -1 : 1;
    }
    return rawStrength.Clamp(lastDirectionSign * std::max(minimumStrengthMagnitude, std::abs(currentRawStrength)));
}

void WindSystem::Publish(float strength)
{
    const Vec3 direction = strength == 0 ? Vec3() : worldWindAxis * std::copysign(1.f, strength);
    const WindSnapshot snapshot(isFeatureActive, isWindyLevel, strength, effectiveMaximumYawDeflection,
                                referenceDeflectionDistance, direction);
    // The channel is written before the listeners are told, so one that reads it meets the new
    // wind.
    if (settings.RuntimeChannel) settings.RuntimeChannel->Publish(snapshot);
    current.SetEach("A listener of the wind failed: {0}", snapshot);
}

void WindSystem::Dispose()
{
    // The channel comes from the settings and isn't owned by this level alone, so the wind must
    // not linger in it.
    if (settings.RuntimeChannel) settings.RuntimeChannel->Clear();
}

WindShotSnapshot WindSystem::CreateShotSnapshot(Vec3 aimForward, Vec3 gravity) const
{
    const WindSnapshot& wind = current.Value();
    const WindShotSnapshot calm(false, 0, wind.ReferenceDeflectionDistance);
    if (!wind.IsWindyLevel || !(wind.MagnitudeDegrees > 0)) return calm;
    const Vec3 up = UpAgainst(gravity), forward = LevelDirection(aimForward, up);
    // Only the part across the line of aim deflects. A wind of 6 degrees to the player's right
    // gives 6 along the spawn's aim, -6 for a shooter facing the other way and 3 for one turned by
    // 60 degrees.
    const float local = wind.MagnitudeDegrees * Dot(wind.WorldDirection, NormalizeOrZero(Cross(up, forward)));
    // Aiming along the wind leaves little more than a rounding remainder, which counts as calm. So
    // does aiming straight up or down, where there is no level forward.
    return std::abs(local) > DirectionEpsilon ? WindShotSnapshot(true, local, wind.ReferenceDeflectionDistance) : calm;
}

} // namespace KV
