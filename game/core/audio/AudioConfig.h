#pragma once

#include "engine/audio/AudioMixer.h"
#include "game/common/UsingEngine.h"

#include <memory>
#include <string>
#include <vector>

namespace KV
{

/// The mixers of the game, and the names under which they expose the levels that the settings switch.
class AudioConfig : public Asset
{
public:
    using Asset::Asset;

    std::string UiVolumeExposedVariableName, SoundsVolumeExposedVariableName, MusicVolumeExposedVariableName;
    std::vector<std::shared_ptr<AudioMixer>> AudioMixers;

private:
    BOOST_DESCRIBE_CLASS(AudioConfig, (Asset),
                         (UiVolumeExposedVariableName, SoundsVolumeExposedVariableName, MusicVolumeExposedVariableName,
                          AudioMixers),
                         (), ())
};

} // namespace KV
