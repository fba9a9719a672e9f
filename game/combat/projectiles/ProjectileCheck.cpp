/*
 * Walks a projectile configuration and what it refers to, and collects lines about broken rules
 * rather than stopping at the first. Each configuration's own Check calls back into the limit
 * tests here, while Child and Effect lead the walk on to nested projectiles and effects. The path
 * grows and shrinks with the nesting, so a fault can name its place. Two stacks of what is
 * currently open reveal cycles, and a list that only grows keeps things from being examined twice.
 */
#include "game/combat/projectiles/ProjectileCheck.h"

#include "engine/core/Errors.h"
#include "game/combat/impacts/ProjectileDamageConfig.h"
#include "game/combat/projectiles/flight/FlightModifierConfigs.h"

#include <cmath>
#include <fmt/format.h>

namespace KV
{

namespace
{

// As an upper limit it lets every finite float through and shuts out infinity.
constexpr float Largest = std::numeric_limits<float>::max();
constexpr std::size_t GreatestDepth = 64;

bool IsWithin(float value, float least, float most)
{
    return value >= least && value <= most; // false for what is no number
}

// Compares addresses: two configurations with equal values still count as different.
template <class T>
bool Contains(const std::vector<const T*>& list, const T* item)
{
    return std::ranges::find(list, item) != list.end();
}

// Only NaN is refused for tangents; an infinite one passes here, unlike an infinite time.
bool IsSound(const CurveKey& key, const ProjectileCheck::CurveLimits& limits)
{
    const float lastTime = limits.EndsAtOne ? 1 : Largest;
    return IsWithin(key.Time, 0, lastTime) && IsWithin(key.Value, limits.Least, limits.Most) &&
           !std::isnan(key.InTangent) && !std::isnan(key.OutTangent);
}

} // namespace

void ProjectileCheck::Fault(std::string_view member, std::string_view message)
{
    // With an empty member the line names the path itself, without a trailing dot: path "A.B"
    // gives "A.B: …", and with member "C" it gives "A.B.C: …".
    faults.push_back(fmt::format("{}{}{}: {}", path, member.empty() ? "" : ".", member, message));
}

void ProjectileCheck::AtLeast(std::string_view member, float value, float least)
{
    if (!IsWithin(value, least, Largest)) Fault(member, fmt::format("must be finite and at least {}.", least));
}

void ProjectileCheck::Count(std::string_view member, int value)
{
    if (value < 1) Fault(member, "must be at least 1.");
}

void ProjectileCheck::Within(std::string_view member, float value, float least, float most)
{
    if (!IsWithin(value, least, most)) Fault(member, fmt::format("must be finite and within {}…{}.", least, most));
}

void ProjectileCheck::Within(std::string_view member, const RangeValue& range, float least, float most)
{
    if (!range.IsFinite() || !IsWithin(range.Min(), least, most) || !IsWithin(range.Max(), least, most))
        Fault(member, fmt::format("range boundaries must be finite and within {}…{}.", least, most));
}

void ProjectileCheck::Curve(std::string_view member, const AnimationCurve& curve, const CurveLimits& limits)
{
    // The sampling below reads the last key, so an empty curve must leave here, whether it is a
    // fault or not.
    if (curve.Keys.empty())
    {
        if (limits.IsRequired) Fault(member, "a non-empty curve is required.");
        return;
    }
    if (!std::ranges::all_of(curve.Keys, [&](const CurveKey& key) { return IsSound(key, limits); }))
        return Fault(member, limits.EndsAtOne
                                 ? "keys must have finite times in 0–1 and values in the supported range."
                                 : "keys must have finite non-negative times and values in the supported range.");

    // Keys within the limits don't keep the curve between them there, as tangents can carry it
    // past, so 33 points are sampled too. They reach to 1 at least: a last key at 4 gives steps of
    // 0.125, one at 0.5 gives steps of 1/32.
    constexpr int steps = 32;
    const float end = limits.EndsAtOne ? 1 : std::max(1.f, curve.Keys.back().Time);
    for (int i = 0; i <= steps; i++)
        if (!IsWithin(curve.Evaluate(end * static_cast<float>(i) / steps), limits.Least, limits.Most))
            return Fault(member, "the interpolated curve leaves the supported value range.");
}

void ProjectileCheck::Noise(std::string_view member, const std::shared_ptr<NoiseProfile>& profile)
{
    if (!profile) return;
    const auto check = [&](std::string_view list, const std::vector<NoiseChannel>& channels) {
        for (std::size_t i = 0; i < channels.size(); i++)
            for (const auto& [axis, wave] : {std::pair('X', channels[i].X), {'Y', channels[i].Y}, {'Z', channels[i].Z}})
            {
                const std::string place = fmt::format("{}.{}[{}].{}", member, list, i, axis);
                AtLeast(place + ".Frequency", wave.Frequency, 0);
                AtLeast(place + ".Amplitude", wave.Amplitude, 0);
            }
    };
    check("PositionNoise", profile->PositionNoise);
    check("OrientationNoise", profile->OrientationNoise);
}

void ProjectileCheck::Weights(std::string_view member, double sum, std::string_view message)
{
    // Written as a negation so that a NaN sum is a fault too; a double can hold a sum of floats
    // that is past the largest float.
    if (!(sum > 0 && sum <= Largest)) Fault(member, message);
}

void ProjectileCheck::Damage(std::string_view member, const ProjectileDamageConfig& damage)
{
    In(member, [&] {
        AtLeast("DamageRadius", damage.DamageRadius, 0);
        AtLeast("DamagePenetration", damage.DamagePenetration, 0);
        AtLeast("DamageColorFillDistance", damage.DamageColorFillDistance, 0);
        AtLeast("Force", damage.Force, 0);
        AtLeast("DestructionForce", damage.DestructionForce, 0);
        const Color color = damage.DamageColor;
        if (!IsFinite(Vec4(color.r, color.g, color.b, color.a)))
            Fault("DamageColor", "color components must be finite.");
    });
}

void ProjectileCheck::Child(std::string_view member, const std::shared_ptr<ProjectileConfig>& config)
{
    if (!config) return Fault(member, "a projectile reference is required.");
    In(member, [&] {
        // Must come before the Check below, which silently skips whatever has been seen, and a
        // projectile on the open chain has been.
        if (Contains(projectiles, config.get()))
            return Fault("", fmt::format("cyclic projectile dependency refers back to '{}'.", config->Name()));
        // These rules concern being a child, so they are tested at each reference, even when the
        // projectile itself was already checked.
        if (config->PrimaryAction) Fault("PrimaryAction", "physical children do not receive player tap input.");
        if (CountModifiers<HomingFlightModifierConfig>(*config) +
            CountModifiers<ManualSteeringFlightModifierConfig>(*config))
            Fault("FlightModifiers", "physical children cannot use analytic steering.");
        Check(*config);
    });
}

/// What several effects bring forth is looked at once.
void ProjectileCheck::Check(const ProjectileConfig& config)
{
    if (Contains(seen, static_cast<const void*>(&config))) return;
    seen.push_back(&config);
    projectiles.push_back(&config);
    // The outermost counts as 1, so the 64th level is still checked and the 65th becomes a fault
    // without going deeper.
    if (projectiles.size() > GreatestDepth)
        Fault("", "projectile dependency depth exceeds 64.");
    else
        config.Check(*this);
    projectiles.pop_back();
}

void ProjectileCheck::Effect(std::string_view member, const std::shared_ptr<BaseProjectileTerminalEffectConfig>& effect)
{
    if (!effect) return Fault(member, "a terminal effect is required.");
    // An effect on the stack is also in the seen list, so the cycle test has to come first. The
    // stack isn't cleared for child projectiles, so an effect that comes back to itself through a
    // child is found as well.
    if (Contains(effects, effect.get())) return Fault(member, "cyclic terminal effect dependency.");
    if (Contains(seen, static_cast<const void*>(effect.get()))) return;
    seen.push_back(effect.get());
    effects.push_back(effect.get());
    if (effects.size() > GreatestDepth)
        Fault(member, "terminal effect dependency depth exceeds 64.");
    else
        In(member, [&] { effect->Check(*this); });
    effects.pop_back();
}

std::vector<std::string> ProjectileCheck::FindFaults(const ProjectileConfig& config)
{
    ProjectileCheck check;
    check.path = config.Name();
    check.Check(config);
    // A plain return would copy a member of a local, hence the explicit move.
    return std::move(check.faults);
}

void ValidateProjectile(const ProjectileConfig& config)
{
    const std::string faults = config.GetValidationMessage();
    if (!faults.empty()) throw InvalidOperationError("Invalid projectile configuration:\n" + faults);
}

} // namespace KV
