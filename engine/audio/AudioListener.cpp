/*
 * Enters a listener in the list of Sounds while enabled, the latest at its end.
 */
#include "engine/audio/AudioListener.h"

#include "engine/audio/Sounds.h"

namespace Engine
{

void AudioListener::OnEnabled()
{
    Sounds::Current().listeners.push_back(this);
}

void AudioListener::OnDisabled()
{
    std::erase(Sounds::Current().listeners, this);
}

} // namespace Engine
