/*
 * There are two independent ways to silence the game: PauseAll and UnpauseAll switch the
 * listener's volume between 0 and 1, while the Mute functions set single levels on the mixers. The
 * constructor records those levels once and Mute restores from that record, so the manager must be
 * built before anything else changes them.
 */
#include "game/core/audio/AudioManager.h"

#include "engine/audio/Sounds.h"

namespace KV
{

// Where Level gives nothing for a name, no entry is made, and Mute later passes that mixer over.
AudioManager::AudioManager(const AudioConfig& config) : config(config)
{
    for (const auto& mixer : config.AudioMixers)
    {
        if (!mixer) continue; // it has no file
        for (const std::string& name : {config.SoundsVolumeExposedVariableName, config.MusicVolumeExposedVariableName,
                                        config.UiVolumeExposedVariableName})
            if (const auto level = mixer->Level(name)) baseSoundLevels.try_emplace({mixer.get(), name}, *level);
    }
}

void AudioManager::PauseAll(const Living& holder)
{
    if (pauseHolders.Add(holder.InstanceId())) Sounds::Current().ListenerVolume = 0;
}

void AudioManager::UnpauseAll(const Living& holder)
{
    pauseHolders.Remove(holder.InstanceId());
    // With holders 7 and 9, removing 7 leaves the volume at 0, and removing 9 brings it back to 1.
    if (pauseHolders.IsEmpty()) Sounds::Current().ListenerVolume = 1;
}

void AudioManager::MuteSounds(bool mute)
{
    Mute(config.SoundsVolumeExposedVariableName, mute);
    Mute(config.UiVolumeExposedVariableName, mute);
}

void AudioManager::MuteGameSoundsOnly(bool mute)
{
    Mute(config.SoundsVolumeExposedVariableName, mute);
}

void AudioManager::MuteMusic(bool mute)
{
    Mute(config.MusicVolumeExposedVariableName, mute);
}

void AudioManager::Mute(const std::string& name, bool mute)
{
    for (const auto& [variable, level] : baseSoundLevels)
        if (variable.second == name) variable.first->SetLevel(name, mute ? MuteAudioLevel : level);
}

} // namespace KV
