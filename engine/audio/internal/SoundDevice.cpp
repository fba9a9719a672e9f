#include "engine/audio/internal/SoundDevice.h"

#include "engine/audio/internal/VoiceMixer.h"
#include "engine/core/Log.h"

#include <SDL.h>
#include <string>

namespace Engine
{

namespace
{

void Ask(void* mixer, Uint8* bytes, int size)
{
    static_cast<VoiceMixer*>(mixer)->Mix(
        {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
}

} // namespace

std::unique_ptr<SoundDevice> SoundDevice::Open(VoiceMixer& mixer)
{
    SDL_AudioSpec wish{};
    wish.freq = SoundClip::SampleRate;
    wish.format = AUDIO_F32SYS;
    wish.channels = 2;
    wish.samples = 1024;
    wish.callback = &Ask;
    wish.userdata = &mixer;
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    const SDL_AudioDeviceID id = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
    if (id != 0) return std::unique_ptr<SoundDevice>(new SoundDevice(id));
    Log::Warning(std::string("Nothing will be heard: ") + SDL_GetError());
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return nullptr;
}

SoundDevice::~SoundDevice()
{
    SDL_CloseAudioDevice(id);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::SetPaused(bool value)
{
    if (isPaused == value) return;
    isPaused = value;
    SDL_PauseAudioDevice(id, value);
}

} // namespace Engine
