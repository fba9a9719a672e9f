/*
 * Packs a block of 16-bit samples into four bits each, storing how far a sample misses a forecast
 * made from those before it. The constructor tries two sets of weights and keeps the result with
 * the smaller error. The first samples are stored whole to start the forecast; each part after
 * them has its own step size. Packing and unpacking share the forecast and its correction, so both
 * work from the same lossy samples. A change to either alters what packed data means.
 */
#include "engine/audio/PackedSamples.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace Engine
{

namespace
{

constexpr int StepCount = 56, LeastMiss = -8, MostMiss = 7;

/// In quarters of a sample's unit. Four steps further it has doubled.
int SizeOf(int step)
{
    // Step 1 is 5 quarters and step 5 is 5 << 1 = 10. The remainder keeps the shift below 16 for
    // any stored step.
    return (4 + step % 4) << step / 4 % 16;
}

std::int16_t Correct(int foretold, int miss, int size)
{
    // Adding 2 rounds the quarters to the nearest unit: miss 3 at size 10 is 32 >> 2 = 8.
    return static_cast<std::int16_t>(std::clamp(foretold + ((miss * size + 2) >> 2), -32768, 32767));
}

} // namespace

PackedSamples::PackedSamples(std::span<const std::int16_t, Count> samples)
{
    // The finer a forecast, the more it suffers from what the steps have lost before.
    double least = std::numeric_limits<double>::infinity();
    for (const double noise : {1e-7, 1e-4})
    {
        PackedSamples tried;
        tried.FindWeights(samples, noise);
        const double error = tried.Pack(samples);
        // The first try always beats infinity, so a result is kept; on a tie the earlier one
        // stays.
        if (error >= least) continue;
        least = error;
        *this = tried;
    }
}

/// Those that foretell these samples best if they had so much noise, as a share of their power.
void PackedSamples::FindWeights(std::span<const std::int16_t, Count> samples, double noise)
{
    std::array<double, Count> faded;
    // Fades the block towards both ends, so that its cut edges hardly count in the likeness.
    for (int i = 0; i < Count; i++)
        faded[i] = samples[i] * std::sin(std::numbers::pi * (i + 0.5) / Count);
    std::array<double, Order + 1> likeness{};
    for (int lag = 0; lag <= Order; lag++)
        for (int i = lag; i < Count; i++)
            likeness[lag] += faded[i] * faded[i - lag];
    // The small addend keeps the divisor above zero for silence, whose weights then all become 0.
    double error = likeness[0] * (1 + noise) + 1e-9;

    // Levinson and Durbin: one weight more each round.
    std::array<double, Order> found{};
    for (int round = 0; round < Order; round++)
    {
        double rest = likeness[round + 1];
        for (int i = 0; i < round; i++)
            rest -= found[i] * likeness[round - i];
        const double reflection = rest / error;
        // The update reads the old weights from the opposite end, so it needs a copy.
        std::array<double, Order> before = found;
        for (int i = 0; i < round; i++)
            found[i] -= reflection * before[round - 1 - i];
        found[round] = reflection;
        error *= 1 - reflection * reflection;
    }

    const double greatest =
        std::abs(*std::ranges::max_element(found, {}, [](double weight) { return std::abs(weight); }));
    // The largest shift at which the greatest weight still fits 16 bits: 1.5 gives 49152 at 15,
    // too much, and 24576 at 14.
    for (shift = 15; shift > 0 && std::ldexp(greatest, shift) > 32766; shift--)
    {
    }
    for (int i = 0; i < Order; i++)
        weights[i] = static_cast<std::int16_t>(std::clamp(std::lrint(std::ldexp(found[i], shift)), -32767l, 32767l));
}

/// Returns the sum of all squared errors.
double PackedSamples::Pack(std::span<const std::int16_t, Count> samples)
{
    std::array<std::int16_t, Count> unpacked;
    std::copy_n(samples.begin(), Order, first.begin());
    std::copy_n(samples.begin(), Order, unpacked.begin());
    double error = 0;
    for (int part = 0; part < PartCount; part++)
    {
        const int start = Order + part * PartSamples;
        // The unpacked samples run on across parts, as a part's first forecasts reach back into
        // the one before.
        error += PackPart(part, samples.data() + start, unpacked.data() + start);
    }
    return error;
}

/// In the steps that lose least.
double PackedSamples::PackPart(int part, const std::int16_t* samples, std::int16_t* unpacked)
{
    int farthest = 0;
    for (int i = 0; i < PartSamples; i++)
        farthest = std::max(farthest, std::abs(samples[i] - Foretell(samples + i)));
    int enough = 0;
    // Sizes are quarters, hence the 4. A farthest miss of 10 needs size * 7 >= 40, which step 2
    // with size 6 is the first to reach.
    while (enough < StepCount - 1 && SizeOf(enough) * MostMiss < 4 * farthest)
        enough++;

    double least = std::numeric_limits<double>::infinity();
    std::array<std::int16_t, PartSamples> best;
    // Finer steps may clip the farthest miss and still lose less in all, so up to three of them
    // are tried too.
    for (int step = std::max(enough - 3, 0); step <= enough; step++)
    {
        const int size = SizeOf(step);
        double error = 0;
        std::array<std::uint8_t, PartSamples / 2> tried{};
        for (int i = 0; i < PartSamples; i++)
        {
            // Forecast from unpacked samples, not the originals, because Unpack will have nothing
            // else.
            const int foretold = Foretell(unpacked + i);
            // A difference of 10 at size 6 is 6.67, rounded to 7, which Correct turns back into
            // 11.
            const int miss = std::clamp(static_cast<int>(std::floor((samples[i] - foretold) * 4.0 / size + 0.5)),
                                        LeastMiss, MostMiss);
            // Even samples take the low four bits, odd ones the high; -3 is stored as 13.
            tried[i / 2] |= static_cast<std::uint8_t>((miss & 15) << 4 * (i % 2));
            unpacked[i] = Correct(foretold, miss, size);
            const double off = unpacked[i] - samples[i];
            error += off * off;
        }
        if (error >= least) continue;
        least = error;
        steps[part] = static_cast<std::uint8_t>(step);
        std::ranges::copy(tried, misses.begin() + part * PartSamples / 2);
        std::copy_n(unpacked, PartSamples, best.begin());
    }
    // The last step tried may not be the best, and the next part must forecast from what was kept.
    std::ranges::copy(best, unpacked);
    return least;
}

/// The sample that comes there, from those before it.
int PackedSamples::Foretell(const std::int16_t* next) const
{
    // A few products of 16-bit values would overflow 32 bits.
    std::int64_t sum = 0;
    for (int i = 0; i < Order; i++)
        sum += weights[i] * next[-1 - i];
    return static_cast<int>(std::clamp<std::int64_t>(sum >> (shift & 15), -32768, 32767));
}

void PackedSamples::Unpack(std::span<std::int16_t, Count> samples) const
{
    std::ranges::copy(first, samples.begin());
    // In order, since a forecast reads the samples just written.
    for (int i = 0; i < PartCount * PartSamples; i++)
    {
        // Moves the four bits to the top of a signed byte, so that shifting back restores the
        // sign: 0xD5 gives 5 for the even sample and -3 for the odd.
        const int miss = static_cast<std::int8_t>(misses[i / 2] << 4 * (1 - i % 2)) >> 4;
        std::int16_t* const next = samples.data() + Order + i;
        *next = Correct(Foretell(next), miss, SizeOf(steps[i / PartSamples]));
    }
}

} // namespace Engine
