/*
 * Plays presets as rumble pulses on the first game controller found that can rumble. Initialize
 * has to find the device first; Play notes the request and, if the output is on and the device
 * attached, starts a coroutine that sends one pulse after another.
 */
#include "engine/audio/Haptics.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/host/Application.h"

#include <SDL.h>
#include <vector>

namespace Engine
{

namespace
{

/// How hard the heavy and the light motor turn, from 0 to 1, and for how long.
struct Pulse
{
    float Heavy, Light, Seconds;
    float Pause = 0; // behind it
};

// Success, for example, rumbles for 0.05 seconds, rests for 0.08 and rumbles for 0.09.
std::vector<Pulse> PulsesOf(HapticPreset preset)
{
    switch (preset)
    {
    case HapticPreset::LightImpact:
        return {{0, 0.35f, 0.04f}};
    case HapticPreset::MediumImpact:
        return {{0.3f, 0.5f, 0.06f}};
    case HapticPreset::HeavyImpact:
        return {{1, 0.6f, 0.12f}};
    case HapticPreset::RigidImpact:
        return {{0.2f, 1, 0.03f}};
    case HapticPreset::SoftImpact:
        return {{0.35f, 0, 0.09f}};
    case HapticPreset::Success:
        return {{0.2f, 0.4f, 0.05f, 0.08f}, {0.5f, 0.7f, 0.09f}};
    case HapticPreset::Failure:
        return {{0.7f, 0.5f, 0.07f, 0.06f}, {0.7f, 0.5f, 0.07f, 0.06f}, {0.9f, 0.3f, 0.16f}};
    default:
        return {};
    }
}

} // namespace

Haptics& Haptics::Current()
{
    return Application::Current().Shared<Haptics>();
}

Haptics::~Haptics()
{
    if (controller) SDL_GameControllerClose(controller);
}

void Haptics::Initialize()
{
    // A controller once found is kept. Without SDL's controller subsystem nothing is opened, and a
    // later call can try again.
    if (controller || !SDL_WasInit(SDL_INIT_GAMECONTROLLER)) return;
    for (int i = 0; i < SDL_NumJoysticks() && !controller; i++)
    {
        if (!SDL_IsGameController(i)) continue;
        controller = SDL_GameControllerOpen(i);
        if (!controller || SDL_GameControllerHasRumble(controller)) continue;
        // Back to null, so that the loop goes on to the next device.
        SDL_GameControllerClose(std::exchange(controller, nullptr));
    }
}

bool Haptics::IsAttached() const
{
    return controller && SDL_GameControllerGetAttached(controller);
}

void Haptics::Play(HapticPreset preset)
{
    if (preset == HapticPreset::None) return;
    // Noted before the device is checked, so requests count without one too.
    lastPreset = preset;
    playCount++;
    // The first pulse is sent inside this call, as the coroutine runs at once up to its first
    // wait.
    if (OutputEnabled && IsAttached()) Forget(Rumble(preset));
}

Task<> Haptics::Rumble(HapticPreset preset)
{
    for (const Pulse pulse : PulsesOf(preset))
    {
        // A share of 0.35 becomes 22937 of 65535.
        const auto strength = [](float share) { return static_cast<Uint16>(share * 65535); };
        SDL_GameControllerRumble(controller, strength(pulse.Heavy), strength(pulse.Light),
                                 static_cast<Uint32>(pulse.Seconds * 1000));
        // SDL returns without waiting for the rumble to end, so the delay spans the pulse and its
        // pause.
        co_await Delay(pulse.Seconds + pulse.Pause, Application::Current().ExitToken(), Time::Real);
    }
}

} // namespace Engine
