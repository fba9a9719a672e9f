#pragma once

#include "engine/core/Subscription.h"
#include "engine/core/Vector.h"

#include <cstdint>
#include <vector>

namespace Engine
{

/// A source of random numbers. The same seed gives the same sequence for ever, so what is drawn from a saved seed may
/// be forgotten and drawn again. Each function says how many numbers it draws.
class Random
{
public:
    /// Seeded by the device.
    Random();

    explicit Random(std::uint64_t seed) : state(seed) {}

    /// The game's one source. Main thread only.
    static Random& Current();

    /// Makes `random` the game's source until the subscription goes; then it is again the one before.
    static Subscription MakeCurrent(Random& random);

    /// In [0, 1); draws once. Double has all the digits.
    float Value();
    double Double();

    /// Between both ends; draws once.
    float Range(float from, float to);

    /// Without the upper end; `from` when there is nothing between them. Draws once.
    int Range(int from, int to);

    /// 64 random bits; draws once, and never what Feed has set.
    std::uint64_t Bits();

    /// Evenly spread; draw twice.
    Vec3 OnUnitSphere();
    Vec2 InsideUnitDisc();

    /// For tests: the next draws are these numbers from 0 to 1, then the sequence goes on where it was.
    void Feed(std::vector<double> values);

private:
    std::uint64_t state;
    std::vector<double> fed; // the last one is next
};

} // namespace Engine
