#pragma once

#include <filesystem>
#include <span>
#include <vector>

namespace Engine
{

/// Takes down what would be heard while it lives, frame by frame. Works where no loudspeaker plays: without a window,
/// and in stepped time.
class SoundRecording
{
public:
    SoundRecording();
    ~SoundRecording();
    SoundRecording(const SoundRecording&) = delete;
    SoundRecording& operator=(const SoundRecording&) = delete;

    /// Left and right in turns, from -1 to 1.
    std::span<const float> Samples() const { return samples; }

private:
    std::vector<float> samples;
};

} // namespace Engine
