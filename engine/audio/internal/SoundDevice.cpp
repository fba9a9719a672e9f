/*
 * Opens the default SDL output, whose callback pulls stereo floats from the mixer and adds them to
 * the tape, if any. SDL opens it paused, so nothing is pulled before SetPaused(false).
 */
#include "engine/audio/internal/SoundDevice.h"

#include "engine/audio/internal/VoiceMixer.h"
#include "engine/core/Log.h"

#include <SDL.h>
#include <string>

namespace Engine
{

std::unique_ptr<SoundDevice> SoundDevice::Open(VoiceMixer& mixer, std::vector<float>* tape)
{
    std::unique_ptr<SoundDevice> device(new SoundDevice(mixer, tape));
    SDL_AudioSpec wish{};
    wish.freq = SoundClip::SampleRate;
    wish.format = AUDIO_F32SYS;
    wish.channels = 2;
    wish.samples = 1024;
    wish.callback = [](void* self, Uint8* bytes, int size) {
        static_cast<SoundDevice*>(self)->Play(
            {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
    };
    wish.userdata = device.get();
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    // With no room for changes allowed, SDL converts for the hardware itself, and the callback can
    // rely on stereo floats.
    device->id = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
    if (device->id != 0) return device;
    Log::Warning(std::string("Nothing will be heard: ") + SDL_GetError());
    return nullptr;
}

SoundDevice::~SoundDevice()
{
    // Closing waits for a running callback, so mixer and tape are left alone afterwards.
    if (id != 0) SDL_CloseAudioDevice(id);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Play(std::span<float> output)
{
    mixer.Mix(output);
    if (tape) tape->insert(tape->end(), output.begin(), output.end());
}

void SoundDevice::SetPaused(bool value)
{
    if (isPaused == value) return;
    isPaused = value;
    SDL_PauseAudioDevice(id, value);
}

} // namespace Engine
