/*
 * Draws numbers from a 64-bit state, or from the fed values while there are any. The ranges and
 * shapes all draw through Value or Double, so Feed steers them too, and the state stands still
 * meanwhile.
 */
#include "engine/core/Random.h"

#include "engine/core/Errors.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace Engine
{

namespace
{
Random* current = nullptr;
} // namespace

Random::Random() : state(std::random_device()() | std::uint64_t{std::random_device()()} << 32) {}

Random& Random::Current()
{
    if (!current) throw InvalidOperationError("There is no random source, because no application is running.");
    return *current;
}

Subscription Random::MakeCurrent(Random& random)
{
    // Each subscription restores the source it replaced, so nested ones must end in reverse order.
    return Subscription([previous = std::exchange(current, &random)] { current = previous; });
}

std::uint64_t Random::Bits()
{
    // Saved seeds rely on these exact steps.
    std::uint64_t z = state += 0x9E3779B97F4A7C15;
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EB;
    return z ^ (z >> 31);
}

double Random::Double()
{
    if (fed.empty()) return static_cast<double>(Bits() >> 11) * 0x1p-53;
    const double value = fed.back();
    fed.pop_back();
    return value;
}

float Random::Value()
{
    return fed.empty() ? static_cast<float>(Bits() >> 40) * 0x1p-24f : static_cast<float>(Double());
}

float Random::Range(float from, float to)
{
    return from + (to - from) * Value();
}

int Random::Range(int from, int to)
{
    const double value = Double(), count = static_cast<double>(to) - from;
    if (count <= 1) return from;
    // Feed may give 1, hence the limit: Range(0, 6) then gives 5, not 6.
    return static_cast<int>(from + std::min(std::floor(value * count), count - 1));
}

Vec3 Random::OnUnitSphere()
{
    const float height = 1 - 2 * Value(), angle = 2 * std::numbers::pi_v<float> * Value();
    const float radius = std::sqrt(std::max(1 - height * height, 0.f));
    return {radius * std::cos(angle), height, radius * std::sin(angle)};
}

Vec2 Random::InsideUnitDisc()
{
    // Area grows with the square of the radius: a quarter of the draws must fall within radius
    // 0.5, and the root of 0.25 is 0.5.
    const float radius = std::sqrt(Value()), angle = 2 * std::numbers::pi_v<float> * Value();
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

void Random::Feed(std::vector<double> values)
{
    std::ranges::reverse(values);
    fed = std::move(values);
}

} // namespace Engine
