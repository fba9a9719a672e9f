/*
 * Puts a WAV header before 16-bit samples, and saves mixed float samples that way as stereo at the
 * rate of the clips.
 */
#include "engine/audio/WavFile.h"

#include "engine/audio/SoundEvent.h"
#include "engine/core/Encoding.h"
#include "engine/core/Files.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Engine
{

std::string ToWav(std::span<const std::int16_t> samples, int channels, int sampleRate)
{
    struct
    {
        char Riff[4] = {'R', 'I', 'F', 'F'};
        std::uint32_t RestSize = 0;
        char Wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        std::uint32_t FormatSize = 16;
        std::uint16_t Format = 1, Channels = 0;
        std::uint32_t SampleRate = 0, BytesPerSecond = 0;
        std::uint16_t FrameSize = 0, Bits = 16;
        char Data[4] = {'d', 'a', 't', 'a'};
        std::uint32_t DataSize = 0;
    } header;

    // The struct goes out byte for byte, so padding between its fields would shift everything
    // behind it.
    static_assert(sizeof(header) == 44);
    header.DataSize = static_cast<std::uint32_t>(samples.size_bytes());
    // Counts what follows this field: the 44 bytes of header without the first 8, and the data.
    header.RestSize = header.DataSize + 36;
    header.Channels = static_cast<std::uint16_t>(channels);
    header.FrameSize = static_cast<std::uint16_t>(2 * channels);
    header.SampleRate = static_cast<std::uint32_t>(sampleRate);
    // Stereo at 48,000 has frames of 4 bytes, so 192,000 bytes a second.
    header.BytesPerSecond = header.SampleRate * header.FrameSize;
    return std::string(reinterpret_cast<const char*>(&header), sizeof(header)) + std::string(BytesOf(samples));
}

void SaveWav(const std::filesystem::path& file, std::span<const float> samples)
{
    std::vector<std::int16_t> whole(samples.size());
    // 1 becomes 32767 and -1 becomes -32767; larger values don't fit into 16 bits.
    std::ranges::transform(samples, whole.begin(),
                           [](float sample) { return static_cast<std::int16_t>(std::lrint(sample * 32767)); });
    WriteFile(file, ToWav(whole, 2, SoundClip::SampleRate));
}

} // namespace Engine
