/*
 * Measures how loud a sound is and brings it to one common loudness under a fixed ceiling. Level
 * takes the mean power of the sides, applies one gain to all of them and then builds a single
 * Limiter from the amplified samples. That Limiter runs over each side with the same gains, which
 * keeps the balance between left and right.
 */
#include "engine/audio/recipes/SoundLevel.h"

#include "engine/audio/SoundEvent.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

constexpr float WantedLoudness = -15;
constexpr float Ceiling = 0.7f;       // -3 dB
constexpr float MostSquashing = 1.6f; // peaks may be pressed down by so much

/// A filter of second order, with the coefficients of the standard for 48 kHz.
struct Biquad
{
    double B0, B1, B2, A1, A2;
    double First = 0, Second = 0;

    double Filter(double sample)
    {
        const double result = B0 * sample + First;
        First = B1 * sample - A1 * result + Second;
        Second = B2 * sample - A2 * result;
        return result;
    }
};

float Peak(std::span<const float> samples)
{
    // The floor lets callers divide by the peak of a silent sound.
    float loudest = 1e-6f;
    for (const float sample : samples)
        loudest = std::max(loudest, std::abs(sample));
    return loudest;
}

/// How much of the sound each moment can keep, chunk by chunk, so that no sample passes the ceiling.
class Limiter
{
public:
    Limiter(const SoundSides& sides, bool isLoop) : isLoop(isLoop)
    {
        for (std::size_t i = 0; i < sides.front().size(); i += ChunkSize)
        {
            float loudest = Ceiling;
            for (const std::span<const float> side : sides)
                loudest = std::max(loudest, Peak(side.subspan(i, std::min(ChunkSize, side.size() - i))));
            // At most 1. Level lets peaks reach 1.6 * 0.7 = 1.12, so the smallest limit there is
            // 0.7 / 1.12 = 0.625.
            limits.push_back(Ceiling / loudest);
        }
        for (int i = 0; i < std::ssize(limits); i++)
            lowest.push_back(Lowest(i));
    }

    void Apply(std::span<float> samples) const
    {
        for (std::size_t i = 0; i < samples.size(); i++)
        {
            const int chunk = static_cast<int>(i / ChunkSize);
            const float share = static_cast<float>(i % ChunkSize) / ChunkSize;
            // The gain runs in a line from one border of the chunk to the other, so it has no
            // steps.
            samples[i] *= std::lerp(Smooth(chunk), Smooth(chunk + 1), share);
        }
    }

private:
    static constexpr std::size_t ChunkSize = 64;
    static constexpr int Reach = 6;

    float At(const std::vector<float>& values, int chunk) const
    {
        const int count = static_cast<int>(values.size());
        // In a loop the neighbours wrap round, so the gain near the end already makes room for a
        // peak at the beginning.
        return values[isLoop ? (chunk + count) % count : std::clamp(chunk, 0, count - 1)];
    }

    /// A mean of these around a border between chunks is never above what both can bear.
    float Lowest(int chunk) const
    {
        float result = 1;
        // Smooth averages up to Reach chunks away, and a border has a chunk on either side. Hence
        // one more chunk to the left: each value in the mean for border 10 has then seen the
        // limits of chunks 9 and 10.
        for (int other = chunk - Reach - 1; other <= chunk + Reach; other++)
            result = std::min(result, At(limits, other));
        return result;
    }

    float Smooth(int chunk) const
    {
        float sum = 0;
        for (int other = chunk - Reach; other <= chunk + Reach; other++)
            sum += At(lowest, other);
        return sum / (2 * Reach + 1);
    }

    const bool isLoop;
    std::vector<float> limits, lowest;
};

} // namespace

float Loudness(std::span<const float> samples)
{
    Biquad shelf{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
    Biquad highPass{1, -2, 1, -1.99004745483398, 0.99007225036621};
    const std::size_t window = std::min<std::size_t>(samples.size(), SoundClip::SampleRate * 4 / 10);
    std::vector<double> energies(samples.size());
    double energy = 0, loudest = 0;
    for (std::size_t i = 0; i < samples.size(); i++)
    {
        const double heard = highPass.Filter(shelf.Filter(samples[i]));
        // A running sum over the last 400 ms, or over the whole sound if it is shorter: each new
        // energy comes in and the one that leaves the window goes out.
        energy += energies[i] = heard * heard;
        if (i >= window) energy -= energies[i - window];
        loudest = std::max(loudest, energy);
    }
    // The small addend keeps the logarithm finite: silence gives about -120.7.
    return static_cast<float>(10 * std::log10(loudest / static_cast<double>(std::max<std::size_t>(window, 1)) + 1e-12) -
                              0.691);
}

float Peak(const SoundSides& sides)
{
    float loudest = 0;
    for (const std::span<const float> side : sides)
        loudest = std::max(loudest, Peak(side));
    return loudest;
}

void Amplify(SoundSides& sides, float gain)
{
    for (std::vector<float>& side : sides)
        for (float& sample : side)
            sample *= gain;
}

void Level(SoundSides& sides, bool isLoop)
{
    float power = 0;
    for (const std::vector<float>& side : sides)
        power += std::pow(10.f, Loudness(side) / 10) / static_cast<float>(sides.size());
    // At a loudness of -21 this is 10^(6 / 20), about 2. Sounds with sharp peaks get less and stay
    // quieter than wanted, since the line below caps the gain.
    const float wanted = std::pow(10.f, WantedLoudness / 20) / std::sqrt(power);
    Amplify(sides, std::min(wanted, MostSquashing * Ceiling / Peak(sides)));
    const Limiter limiter(sides, isLoop);
    for (std::vector<float>& side : sides)
        limiter.Apply(side);
}

} // namespace Engine
