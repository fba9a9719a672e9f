#pragma once

#include <memory>

namespace Engine
{

class VoiceMixer;

/// The loudspeaker. A thread of its own asks the mixer for samples as long as this lives.
class SoundDevice
{
public:
    /// Null when there is none; the log says why.
    static std::unique_ptr<SoundDevice> Open(VoiceMixer& mixer);

    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    /// A silent device costs nothing.
    void SetPaused(bool value);

private:
    explicit SoundDevice(unsigned id) : id(id) {}

    const unsigned id;
    bool isPaused = true;
};

} // namespace Engine
