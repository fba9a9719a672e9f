#pragma once

#include "engine/audio/SoundEvent.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine
{

/// How loud each group of sounds is. Code reaches a level by the name under which its group exposes it.
class AudioMixer : public Asset
{
public:
    static constexpr float Silence = -80; // decibels; this and everything below isn't heard

    struct Group
    {
        std::string ExposedName;
        float Decibels = 0;

        BOOST_DESCRIBE_CLASS(Group, (), (ExposedName, Decibels), (), ())
    };

    Group Sounds{"SoundsVolume"}, Ui{"UiVolume"}, Music{"MusicVolume"};

    /// In decibels; nothing when no group exposes that name.
    std::optional<float> Level(std::string_view exposedName) const;

    /// False when no group exposes that name.
    bool SetLevel(std::string_view exposedName, float decibels);

    /// The factor by which a group's sounds are louder or softer.
    float Gain(SoundGroup group) const;

private:
    const Group* Find(std::string_view exposedName) const;

    BOOST_DESCRIBE_CLASS(AudioMixer, (Asset), (Sounds, Ui, Music), (), ())
};

} // namespace Engine
