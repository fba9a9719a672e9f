/*
 * Finds a group by its exposed name to read or set its level, and turns levels into factors.
 */
#include "engine/audio/AudioMixer.h"

#include <cmath>

namespace Engine
{

const AudioMixer::Group* AudioMixer::Find(std::string_view exposedName) const
{
    // When groups share a name, the first in this order answers.
    for (const Group* group : {&Sounds, &Ui, &Music})
        if (group->ExposedName == exposedName) return group;
    return nullptr;
}

std::optional<float> AudioMixer::Level(std::string_view exposedName) const
{
    const Group* const group = Find(exposedName);
    return group ? std::optional(group->Decibels) : std::nullopt;
}

bool AudioMixer::SetLevel(std::string_view exposedName, float decibels)
{
    const Group* const group = Find(exposedName);
    if (group) const_cast<Group*>(group)->Decibels = decibels;
    return group;
}

float AudioMixer::Gain(SoundGroup group) const
{
    const float decibels = group == SoundGroup::Sounds ? Sounds.Decibels
                           : group == SoundGroup::Ui   ? Ui.Decibels
                                                       : Music.Decibels;
    // Twenty decibels are a factor of ten: -20 gives 0.1, and 0 gives 1. At -80 it is 0 instead of
    // 0.0001.
    return decibels <= Silence ? 0 : std::pow(10.f, decibels / 20);
}

} // namespace Engine
