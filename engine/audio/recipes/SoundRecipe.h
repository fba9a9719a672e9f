#pragma once

#include "engine/audio/SoundEvent.h"
#include "engine/data/Json.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

enum class SoundWave
{
    Sine,
    Triangle,
    Saw,
    Square,
    Noise
};
BOOST_DESCRIBE_ENUM(SoundWave, Sine, Triangle, Saw, Square, Noise)

/// A value that moves evenly to the ear through the given ones while its note sounds: 440, or [110, 35].
struct Glide
{
    std::vector<float> Values;

    bool IsSet() const { return !Values.empty(); }

    /// `share` of the way, from 0 to 1.
    float At(float share) const;

    static void Mark(Marks<Glide>& marks);
    BOOST_DESCRIBE_CLASS(Glide, (), (Values), (), ())
};

/// One of the voices that make up a sound. Frequencies are in Hz, times in seconds.
struct SoundLayer
{
    SoundWave Wave = SoundWave::Sine;
    Glide Frequency{{440}};
    float Spread = 0; // semitones to either side, of two more voices beside the first; in music they stand apart
    float Side = 0;   // in music: where it stands, from -1 on the left to 1 on the right
    float Start = 0, Attack = 0.002f;
    float Decay = 0; // until it can't be heard; 0: it lasts
    Glide HighPass, LowPass;
    float Drive = 0; // 0 is clean, 1 is torn
    Vec2 Tremolo;    // how often a second, and how deep from 0 to 1
    Vec2 Echo;       // after how long, and how much comes back; in music from the other side
    float Gain = 1;  // of its loudest moment, whatever the filters take away

    /// In music: what to play in turns until the end, such as "A2 . C#3 - x". A dot lasts on, a dash is silence, an x
    /// sounds at the layer's own frequency, which must be 440 for the others to be in tune.
    std::string Notes;
    float Beats = 0.5f; // that each of them takes

    /// Throws when the notes can't be read.
    void OnRead() const;

    static void Mark(Marks<SoundLayer>& marks);
    BOOST_DESCRIBE_CLASS(SoundLayer, (),
                         (Wave, Frequency, Spread, Side, Start, Attack, Decay, HighPass, LowPass, Drive, Tremolo, Echo,
                          Gain, Notes, Beats),
                         (), ())
};

/// The notes of a layer, as factors of its frequency, or one of these.
constexpr float Lasting = 0, Rest = -1;
std::vector<float> ReadNotes(std::string_view notes);

/// The short text of which a sound is made, and how it plays:
///
///     { "Seconds": 1.6, "Variations": 3, "Pitch": [-2, 2], "MaxDistance": 120,
///       "Layers": [ { "Wave": "Noise", "Decay": 1.4, "LowPass": [6000, 200] },
///                   { "Frequency": [110, 35], "Decay": 0.7, "Drive": 0.4 } ] }
///
/// With "Loop" the end goes over into the beginning without a seam.
struct SoundRecipe : SoundSettings
{
    float Seconds = 1;
    int Variations = 1;
    float Tempo = 120;     // beats a minute
    float FadeOut = 0.02f; // seconds in which what still sounds at the end dies away, unless it is a loop
    std::vector<SoundLayer> Layers;

    /// What is wrong with the text is added to `faults`.
    static SoundRecipe Parse(std::string_view text, std::vector<JsonError>& faults);

    static void Mark(Marks<SoundRecipe>& marks);
    BOOST_DESCRIBE_CLASS(SoundRecipe, (SoundSettings), (Seconds, Variations, Tempo, FadeOut, Layers), (), ())
};

/// Makes the sound of a recipe. The same one gives the same samples, on every machine.
std::shared_ptr<SoundEvent> Synthesize(const SoundRecipe& recipe, std::string name);

} // namespace Engine
