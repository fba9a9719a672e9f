/*
 * Lends its own vector to the current Sounds as the tape while it lives, and throws when a tape is
 * already set.
 */
#include "engine/audio/SoundRecording.h"

#include "engine/audio/Sounds.h"
#include "engine/audio/WavFile.h"
#include "engine/core/Errors.h"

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

} // namespace Engine
