/*
 * Keeps the listener's volume at 0 while a set of holder ids isn't empty; a holder that asks twice
 * needs only one release.
 */
#include "game/core/AudioManager.h"

#include "engine/audio/Sounds.h"

namespace KV
{

void AudioManager::PauseAll(const Living& holder)
{
    if (pauseHolders.Add(holder.InstanceId())) Sounds::Current().ListenerVolume = 0;
}

void AudioManager::UnpauseAll(const Living& holder)
{
    pauseHolders.Remove(holder.InstanceId());
    if (pauseHolders.IsEmpty()) Sounds::Current().ListenerVolume = 1;
}

} // namespace KV
