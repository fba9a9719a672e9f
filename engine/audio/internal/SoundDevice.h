#pragma once

#include <memory>
#include <span>
#include <vector>

namespace Engine
{

class VoiceMixer;

/// The loudspeaker. A thread of its own asks the mixer for samples as long as this lives.
class SoundDevice
{
public:
    /// Null when there is none; the log says why. Whatever it plays is added to the tape, if there is one: leave that
    /// alone until the device has gone.
    static std::unique_ptr<SoundDevice> Open(VoiceMixer& mixer, std::vector<float>* tape);

    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    /// A silent device costs nothing.
    void SetPaused(bool value);

private:
    SoundDevice(VoiceMixer& mixer, std::vector<float>* tape) : mixer(mixer), tape(tape) {}

    /// On the loudspeaker's thread.
    void Play(std::span<float> output);

    VoiceMixer& mixer;
    std::vector<float>* const tape;
    unsigned id = 0;
    bool isPaused = true;
};

} // namespace Engine
