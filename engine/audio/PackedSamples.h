#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace Engine
{

/// A moment of one channel in little more than a quarter of its room. Each sample is foretold from those before it, and
/// four bits say how far off that was: what gets lost lies far below the music. Any bytes can be unpacked, if only to
/// noise.
class PackedSamples
{
public:
    static constexpr int Count = 1032;

    PackedSamples() = default;
    explicit PackedSamples(std::span<const std::int16_t, Count> samples);

    void Unpack(std::span<std::int16_t, Count> samples) const;

private:
    static constexpr int Order = 8;        // samples that foretell the next one
    static constexpr int PartSamples = 32; // that share one step
    static constexpr int PartCount = (Count - Order) / PartSamples;

    void FindWeights(std::span<const std::int16_t, Count> samples, double noise);
    double Pack(std::span<const std::int16_t, Count> samples);
    double PackPart(int part, const std::int16_t* samples, std::int16_t* unpacked);
    int Foretell(const std::int16_t* next) const;

    std::array<std::int16_t, Order> first{};   // as they are
    std::array<std::int16_t, Order> weights{}; // of the samples before, the latest first
    std::int16_t shift = 0;                    // of their sum
    std::array<std::uint8_t, PartCount> steps{};
    std::array<std::uint8_t, PartCount * PartSamples / 2> misses{}; // in steps: two to a byte
};

} // namespace Engine
