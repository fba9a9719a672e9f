/*
 * Plays and stops an authored sound, either on the screen or at the object's transform, which Stop
 * must choose the same way as Play.
 */
#include "game/core/audio/SoundEventBehaviour.h"

#include "engine/audio/Sounds.h"
#include "engine/core/Log.h"

namespace KV
{

void SoundEventBehaviour::OnEnabled()
{
    if (playOnEnable) Play();
}

void SoundEventBehaviour::OnDisabled()
{
    if (stopOnDisable) Stop();
}

void SoundEventBehaviour::Play()
{
    // An authored event can call this on a disabled component, which then stays silent; Stop has
    // no such condition.
    if (!IsEnabled()) return;
    if (!sound) return Log::Error("[SoundEventBehaviour] Sound reference is null", this);
    if (is2D)
        Sounds::Current().PlayUi(sound.get());
    else
        Sounds::Current().Play(sound.get(), GetTransform());
}

void SoundEventBehaviour::Stop()
{
    if (!sound) return;
    if (is2D)
        Sounds::Current().StopUi(sound.get());
    else
        Sounds::Current().Stop(sound.get(), GetTransform());
}

void UIMusicEvent::Play()
{
    Sounds::Current().PlayMusic(sound.get());
}

} // namespace KV
