#include "engine/audio/SoundRecording.h"

#include "engine/audio/Sounds.h"
#include "engine/audio/WavFile.h"
#include "engine/core/Errors.h"
#include "engine/core/Files.h"

#include <algorithm>

namespace Engine
{

SoundRecording::SoundRecording()
{
    Sounds& sounds = Sounds::Current();
    if (sounds.recording) throw InvalidOperationError("There is a recording already.");
    sounds.recording = &samples;
}

SoundRecording::~SoundRecording()
{
    Sounds::Current().recording = nullptr;
}

void SoundRecording::Save(const std::filesystem::path& file) const
{
    std::vector<std::int16_t> whole(samples.size());
    std::ranges::transform(samples, whole.begin(),
                           [](float sample) { return static_cast<std::int16_t>(RoundHalfEven(sample * 32767)); });
    WriteFile(file, ToWav(whole, 2, SoundClip::SampleRate));
}

} // namespace Engine
