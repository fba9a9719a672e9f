#pragma once

#include "engine/audio/PackedSamples.h"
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
    int MaxVoices = 4;                       // at once; the oldest gives way when it has been heard
    bool Loop = false;

    BOOST_DESCRIBE_CLASS(SoundSettings, (), (Group, Volume, Pitch, MinDistance, MaxDistance, MaxVoices, Loop), (), ())
};

/// Samples from -1 to 1 in 16 bits, alike for both ears, or with a channel for each. They stay packed, and are unpacked
/// while they play.
class SoundClip
{
public:
    static constexpr int SampleRate = 48'000;

    /// All samples of the left channel come before those of the right. A loop goes on at its beginning, without a seam.
    SoundClip(std::span<const std::int16_t> samples, bool isLoop, int channels = 1);

    /// As a built file has it. Takes its bytes away from there; throws InvalidDataError when they aren't enough.
    SoundClip(int count, int channels, std::string_view& file);

    /// Of one channel.
    int Count() const { return count; }

    int Channels() const { return channels; }

    std::string_view Packed() const;

    /// Of one channel.
    std::vector<std::int16_t> Samples(int channel) const;

    /// So many samples are unpacked at once, with one more before and two after them, which a curve needs.
    static constexpr int PieceLength = PackedSamples::Count - 3;
    using Piece = std::array<std::int16_t, PackedSamples::Count>;

    void Unpack(int channel, int piece, Piece& samples) const;

private:
    int PieceCount() const { return count / PieceLength + (count % PieceLength > 0); }

    int count, channels;
    std::vector<PackedSamples> pieces; // first those of the left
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
