#pragma once

#include "engine/core/Living.h"
#include "engine/core/OrderedSet.h"
#include "game/core/audio/AudioConfig.h"

#include <map>

namespace KV
{

/// Silences the game: all of it while somebody asks for that, during the start or under an advert, and single groups
/// for as long as the player wants them off. Neither undoes the other.
class AudioManager : public Living
{
public:
    explicit AudioManager(const AudioConfig& config);

    void PauseAll(const Living& holder);

    /// Sounds are heard again once no holder is left.
    void UnpauseAll(const Living& holder);

    /// Those of the world and of the screen.
    void MuteSounds(bool mute);
    void MuteGameSoundsOnly(bool mute);
    void MuteMusic(bool mute);

private:
    static constexpr float MuteAudioLevel = -81; // decibels: nothing is left to hear

    void Mute(const std::string& name, bool mute);

    const AudioConfig& config;
    std::map<std::pair<AudioMixer*, std::string>, float> baseSoundLevels; // as authored, in decibels
    OrderedSet<int> pauseHolders;                                         // their instance ids
};

} // namespace KV
