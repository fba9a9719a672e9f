#pragma once

#include "engine/core/Vector.h"
#include "engine/data/Asset.h"
#include "engine/data/Marks.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// Which level of the mixer a sound goes by.
enum class SoundGroup
{
    Sounds, // in the world
    Ui,
    Music
};
BOOST_DESCRIBE_ENUM(SoundGroup, Sounds, Ui, Music)

/// How a sound event plays.
struct SoundSettings
{
    SoundGroup Group = SoundGroup::Sounds;
    float Volume = 1;
    Vec2 Pitch;                              // semitones up or down, drawn anew each time
    float MinDistance = 5, MaxDistance = 80; // loud up to the one, silent from the other on
    int MaxVoices = 4;                       // at once; the oldest gives way
    bool Loop = false;

    BOOST_DESCRIBE_CLASS(SoundSettings, (), (Group, Volume, Pitch, MinDistance, MaxDistance, MaxVoices, Loop), (), ())
};

/// Samples from -1 to 1 in 16 bits, alike for both ears, or with a channel for each.
class SoundClip
{
public:
    static constexpr int SampleRate = 48'000;

    /// All samples of the left channel come before those of the right. A loop goes on at its beginning, without a seam.
    SoundClip(std::span<const std::int16_t> samples, bool isLoop, int channels = 1);

    /// Of one channel.
    int Count() const { return count; }

    int Channels() const { return static_cast<int>(padded.size()) / (count + Padding); }

    /// One sample before and two after these can be read as well.
    const std::int16_t* Left() const { return padded.data() + 1; }

    const std::int16_t* Right() const { return Left() + (Channels() - 1) * (count + Padding); }

private:
    static constexpr int Padding = 3;

    int count;
    std::vector<std::int16_t> padded;
};

/// A sound of the game, with all its variations: what `Sounds` plays. Built from a recipe, assets/Sounds/Shot.sound.
class SoundEvent : public Asset
{
public:
    static constexpr std::string_view Ending = ".samples";

    using Asset::Asset;

    SoundSettings Settings;
    std::vector<std::shared_ptr<const SoundClip>> Variations;

    /// Reads a built file. Throws InvalidDataError.
    static std::shared_ptr<SoundEvent> FromFile(std::string name, std::string_view content);
    std::string ToFile() const;

private:
    BOOST_DESCRIBE_CLASS(SoundEvent, (Asset), (Settings), (), ())
};

} // namespace Engine
