/*
 * Resets fields of an aiming profile that are out of bounds, each on its own, and sets ranges for
 * the same fields in their marks. `Mend` judges the values, and `MendMember` warns and replaces.
 */
#include "game/combat/shots/QuasiBallisticAimingProfileConfig.h"

#include "engine/core/Log.h"

#include <fmt/format.h>

namespace KV
{

namespace
{

constexpr int MostSteps = 10000;

template <class T>
void MendMember(QuasiBallisticAimingProfileConfig& config, T QuasiBallisticAimingProfileConfig::* member,
                std::string_view name, bool isValid)
{
    if (isValid) return;
    // Read from a fresh profile, so that the initial values stand in the header alone.
    const T initial = QuasiBallisticAimingProfileConfig().*member;
    Log::Warning(fmt::format("The aiming profile \"{}\" can't work with {} {}; {} is used instead.", config.Name(),
                             name, config.*member, initial),
                 &config);
    config.*member = initial;
}

} // namespace

void QuasiBallisticAimingProfileConfig::Mend()
{
    using Config = QuasiBallisticAimingProfileConfig;
    // A bad count isn't moved to the nearest bound: 10001 samples become 720, not 10000.
    const auto isCount = [](int value) { return value >= 1 && value <= MostSteps; };
    // Both ends are excluded, so 90 becomes 45. NaN fails the comparisons and is replaced as well.
    MendMember(*this, &Config::MaximumRangePitch, "MaximumRangePitch", MaximumRangePitch > 0 && MaximumRangePitch < 90);
    MendMember(*this, &Config::OptimizationSamples, "OptimizationSamples", isCount(OptimizationSamples));
    MendMember(*this, &Config::OptimizationIterations, "OptimizationIterations", isCount(OptimizationIterations));
    MendMember(*this, &Config::RootIterations, "RootIterations", isCount(RootIterations));
}

void QuasiBallisticAimingProfileConfig::Mark(Marks<QuasiBallisticAimingProfileConfig>& marks)
{
    using Config = QuasiBallisticAimingProfileConfig;
    marks[&Config::MaximumRangePitch].Range(0.01, 89.99);
    for (const auto count : {&Config::OptimizationSamples, &Config::OptimizationIterations, &Config::RootIterations})
        marks[count].Range(1, MostSteps);
}

} // namespace KV
