#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace Engine
{

/// The content of a WAV file with 16-bit samples; those of several channels come in turns.
std::string ToWav(std::span<const std::int16_t> samples, int channels, int sampleRate);

} // namespace Engine
