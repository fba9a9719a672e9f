#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>

namespace Engine
{

/// The content of a WAV file with 16-bit samples; those of several channels come in turns.
std::string ToWav(std::span<const std::int16_t> samples, int channels, int sampleRate);

/// Writes what the mixer gives: left and right in turns, from -1 to 1.
void SaveWav(const std::filesystem::path& file, std::span<const float> samples);

} // namespace Engine
