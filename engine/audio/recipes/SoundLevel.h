#pragma once

#include <span>
#include <vector>

namespace Engine
{

/// How loud the loudest moment of a sound is to the ear, in decibels. Its ears are those of ITU-R BS.1770: deaf to the
/// lowest bass, keen on the high.
float Loudness(std::span<const float> samples);

/// What each ear hears. Only music has a side for each of them; otherwise there is one.
using SoundSides = std::vector<std::vector<float>>;

/// The loudest sample on any side; in silence hardly more than 0.
float Peak(const SoundSides& sides);
void Amplify(SoundSides& sides, float gain);

/// Makes a sound as loud as all others, with no sample above -3 dB.
void Level(SoundSides& sides, bool isLoop);

} // namespace Engine
