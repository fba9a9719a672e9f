/*
 * Renders a recipe into the clips of a SoundEvent. For each variation the layers are rendered one
 * by one as floats and added up, and the sum is trimmed, levelled and turned into 16-bit samples.
 * A LayerSynthesis does all its work in the constructor: notes become voices, voices become
 * samples, then come echo and loudness. All layers of a variation draw from one Random in a fixed
 * order, detune before noise, so one more draw anywhere changes what follows it.
 */
#include "engine/audio/recipes/SoundFilter.h"
#include "engine/audio/recipes/SoundLevel.h"
#include "engine/audio/recipes/SoundRecipe.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

namespace Engine
{

namespace
{

constexpr float Rate = SoundClip::SampleRate;
constexpr float Turn = 2 * std::numbers::pi_v<float>;
constexpr int ControlSamples = 16; // between two looks at what glides

int ToSamples(float seconds)
{
    return static_cast<int>(seconds * Rate);
}

/// One tone or burst of a layer, and where it stands in the sound.
struct Note
{
    int Start = 0, Length = 0; // in samples
    float Pitch = 1;           // times the layer's frequency
    bool IsEndless = false;    // goes round in a loop, for ever
};

/// Smooths the edge of a saw or square: its highest overtones would come back as wrong tones.
float SmoothEdge(float phase, float step)
{
    // Only the samples within one step of the jump change. At phase 0 this gives -1, which lifts a
    // saw from -1 to 0, the middle of its jump; a full step away the correction has faded to 0.
    // The phase must lie between 0 and 1.
    if (phase < step)
    {
        const float t = phase / step;
        return t + t - t * t - 1;
    }
    if (phase > 1 - step)
    {
        const float t = (phase - 1) / step;
        return t * t + t + t + 1;
    }
    return 0;
}

float Oscillate(SoundWave wave, float phase, float step)
{
    switch (wave)
    {
    case SoundWave::Triangle:
        // Has corners but no jumps, so it needs no smoothing.
        return 4 * std::abs(phase - 0.5f) - 1;
    case SoundWave::Saw:
        return 2 * phase - 1 - SmoothEdge(phase, step);
    case SoundWave::Square:
        // A square jumps twice a turn: up at 0, and down at 0.5, where the same correction is
        // taken half a turn shifted and with the opposite sign.
        return (phase < 0.5f ? 1.f : -1.f) + SmoothEdge(phase, step) -
               SmoothEdge(phase < 0.5f ? phase + 0.5f : phase - 0.5f, step);
    // Noise doesn't come here, since Add draws it beforehand.
    default:
        return std::sin(Turn * phase);
    }
}

/// Renders one layer of a recipe.
class LayerSynthesis
{
public:
    LayerSynthesis(const SoundRecipe& recipe, const SoundLayer& layer, float detune, Random& random)
        : recipe(recipe), layer(layer), random(random),
          sides(SideCount(recipe), std::vector<float>(static_cast<std::size_t>(ToSamples(recipe.Seconds))))
    {
        for (const Note& note : FindNotes())
            for (int voice = layer.Spread > 0 ? -1 : 0; voice <= (layer.Spread > 0 ? 1 : 0); voice++)
            {
                // Sets the gains that Put reads, so it has to come before Add.
                StandAt(layer.Side + 0.7f * static_cast<float>(voice));
                // The outer voices lie Spread semitones below and above: at 0.1 and 440 Hz, about
                // 2.5 Hz to either side.
                Add(note, detune * std::exp2(static_cast<float>(voice) * layer.Spread / 12));
            }
        // The echo needs all notes in place, and the loudness has to count the echo in, so this
        // order matters.
        AddEcho();
        Normalize();
    }

    const SoundSides& Sides() const { return sides; }

    static std::size_t SideCount(const SoundRecipe& recipe) { return recipe.Group == SoundGroup::Music ? 2 : 1; }

private:
    int Count() const { return static_cast<int>(sides.front().size()); }

    /// The next notes come from there. They are as loud as from anywhere else.
    void StandAt(float side)
    {
        if (sides.size() == 1) return;
        // From 0 on the left to a quarter turn on the right. The squares of both gains add up to 2
        // everywhere: 1 and 1 in the middle, 1.41 and 0 at the far left.
        const float angle = (std::clamp(side, -1.f, 1.f) + 1) * Turn / 8;
        gains = {std::numbers::sqrt2_v<float> * std::cos(angle), std::numbers::sqrt2_v<float> * std::sin(angle)};
    }

    /// How long a note can be heard that has `given` samples until the next one.
    int LengthOf(int given) const { return layer.Decay > 0 ? ToSamples(layer.Attack + layer.Decay) : given; }

    std::vector<Note> FindNotes() const
    {
        const int start = ToSamples(layer.Start);
        if (layer.Notes.empty())
        {
            // Such a tone fills the loop exactly once; from a later Start it wraps round the seam
            // in Put.
            const bool isEndless = recipe.Loop && layer.Decay == 0;
            return {
                {.Start = start, .Length = isEndless ? Count() : LengthOf(Count() - start), .IsEndless = isEndless}};
        }
        std::vector<Note> notes;
        const std::vector<float> pitches = ReadNotes(layer.Notes);
        const float beat = 60 / recipe.Tempo * layer.Beats;
        for (int i = 0; start + ToSamples(static_cast<float>(i) * beat) < Count(); i++)
        {
            const float pitch = pitches[static_cast<std::size_t>(i) % pitches.size()];
            // A dot has no sound of its own: the search below has already added its time to the
            // note before it. One at the very beginning of the sound is silent.
            if (pitch == Lasting) continue;
            int next = i + 1;
            // The search runs on into the next round of the notes: in ". A2" the dot that follows
            // A2 is the first one again, so A2 lasts two beats.
            while (pitches[static_cast<std::size_t>(next) % pitches.size()] == Lasting &&
                   next < i + std::ssize(pitches))
                next++;
            // Both ends are counted from the start of the layer instead of adding up lengths, so
            // rounding doesn't pile up and a note ends just where the next begins.
            const int from = start + ToSamples(static_cast<float>(i) * beat),
                      to = start + ToSamples(static_cast<float>(next) * beat);
            // With a Decay the length ignores the next note, so notes ring on over each other.
            if (pitch != Rest) notes.push_back({.Start = from, .Length = LengthOf(to - from), .Pitch = pitch});
        }
        return notes;
    }

    /// In a loop that an endless tone or tremor has to fit, it turns a whole number of times.
    float Fit(float frequency, const Note& note) const
    {
        // In a loop of 1.6 s, 440.3 Hz would turn 704.48 times; it becomes 704 turns, which is 440
        // Hz, and the end meets the beginning in phase.
        return note.IsEndless ? std::max(std::round(frequency * recipe.Seconds), 1.f) / recipe.Seconds : frequency;
    }

    std::vector<float> MakeNoise(int count)
    {
        std::vector<float> noise(static_cast<std::size_t>(count));
        for (float& sample : noise)
            sample = random.Range(-1.f, 1.f);
        return noise;
    }

    void Add(const Note& note, float detune)
    {
        const bool isNoise = layer.Wave == SoundWave::Noise;
        const std::vector<float> noise = isNoise ? MakeNoise(note.Length) : std::vector<float>();
        const int warmUp = note.IsEndless ? note.Length : 0; // until the filters are as they will be at the end
        const float tremor = Fit(layer.Tremolo.x, note) / Rate;
        const float torn = 1 + 12 * layer.Drive;
        SoundFilter low, high;
        float phase = 0, step = 0;
        for (int i = -warmUp; i < note.Length; i++)
        {
            // The powers and tangents behind the glides are computed only once in 16 samples.
            // Sample 0 is always such a moment, so what is heard starts with fresh values.
            if (i % ControlSamples == 0)
            {
                const float share = static_cast<float>(i) / static_cast<float>(note.Length);
                step = Fit(layer.Frequency.At(share) * note.Pitch * detune, note) / Rate;
                if (layer.LowPass.IsSet()) low.SetFrequency(layer.LowPass.At(share));
                if (layer.HighPass.IsSet()) high.SetFrequency(layer.HighPass.At(share));
            }
            // The warm-up runs through the same noise as the heard round, so the filters enter
            // sample 0 remembering the last samples of the loop.
            float sample = isNoise ? noise[static_cast<std::size_t>(i < 0 ? i + note.Length : i)]
                                   : Oscillate(layer.Wave, phase, step);
            phase += step;
            // Keeps the phase between 0 and 1, as SmoothEdge needs it, and the float precise in
            // long sounds.
            phase -= std::floor(phase);
            sample *= Envelope(note, i);
            if (layer.LowPass.IsSet()) sample = low.Split(sample).Low;
            if (layer.HighPass.IsSet()) sample = high.Split(sample).High;
            // The division keeps a sample of 1 at 1 while quiet ones rise: with a Drive of 0.4,
            // 0.1 becomes about 0.52. As the envelope comes first, a note is torn most where it is
            // loudest.
            if (layer.Drive > 0) sample = std::tanh(sample * torn) / std::tanh(torn);
            // Swings between 1 and 1 - y, beginning at 1: a depth of 0.4 goes down to 0.6.
            sample *= 1 - 0.5f * layer.Tremolo.y * (1 - std::cos(Turn * tremor * static_cast<float>(i)));
            if (i >= 0) Put(note.Start + i, sample);
        }
    }

    float Envelope(const Note& note, int i) const
    {
        // An endless tone has no edges, so Attack has no effect on it.
        if (note.IsEndless) return 1;
        const float time = static_cast<float>(i) / Rate, left = static_cast<float>(note.Length - i) / Rate;
        const float start = layer.Attack > 0 ? std::min(time / layer.Attack, 1.f) : 1;
        // The last 10 ms go down to zero, so that a note cut off by the next one doesn't click.
        const float end = std::min(left / 0.01f, 1.f);
        // Falls to e^-6.9, about a thousandth or -60 dB, just when Attack and Decay are over,
        // which is the length that LengthOf gives.
        const float decay = layer.Decay > 0 ? std::exp(-6.9f * std::max(time - layer.Attack, 0.f) / layer.Decay) : 1;
        return start * decay * end;
    }

    /// What reaches over the end of a loop comes in again at its beginning.
    void Put(int place, float sample)
    {
        if (place >= Count() && !recipe.Loop) return;
        for (std::size_t side = 0; side < sides.size(); side++)
            sides[side][static_cast<std::size_t>(place % Count())] += gains[side] * sample;
    }

    void AddEcho()
    {
        const int delay = ToSamples(layer.Echo.x);
        if (delay <= 0 || delay >= Count()) return;
        const SoundSides clean = sides;
        // Each sample reads one that already has its echo, so one pass gives echoes of echoes,
        // each weaker by Echo.y when that is below 1. In a loop the first samples need echoes from
        // the end, which isn't ready in the first round; further rounds bring them in. Starting
        // from the clean sound each time keeps the rounds from piling up.
        for (int round = 0; round < (recipe.Loop ? 4 : 1); round++)
            for (int i = recipe.Loop ? 0 : delay; i < Count(); i++)
                for (std::size_t side = 0; side < sides.size(); side++)
                    sides[side][static_cast<std::size_t>(i)] =
                        clean[side][static_cast<std::size_t>(i)] +
                        layer.Echo.y *
                            sides[sides.size() - 1 - side][static_cast<std::size_t>((i - delay + Count()) % Count())];
    }

    /// To the layer's own loudness, whatever its filters have left.
    void Normalize() { Amplify(sides, layer.Gain / Peak(sides)); }

    const SoundRecipe& recipe;
    const SoundLayer& layer;
    Random& random;
    SoundSides sides;
    std::array<float, 2> gains{1, 1}; // of the voice that is being added, on each side
};

/// How far from zero a moment is on all sides together.
float DistanceFromZero(const SoundSides& sides, std::size_t at)
{
    float sum = 0;
    for (const std::vector<float>& side : sides)
        sum += std::abs(side[at]);
    return sum;
}

/// A single sound begins and ends at zero; a loop begins where it is closest to it, soon after its beginning.
void Trim(SoundSides& sides, const SoundRecipe& recipe)
{
    const std::size_t count = sides.front().size();
    if (recipe.Loop)
    {
        std::size_t start = 0;
        for (std::size_t i = 1; i < std::min<std::size_t>(count, SoundClip::SampleRate / 20); i++)
            if (DistanceFromZero(sides, i) < DistanceFromZero(sides, start)) start = i;
        for (std::vector<float>& side : sides)
            std::ranges::rotate(side, side.begin() + static_cast<std::ptrdiff_t>(start));
        return;
    }
    const std::size_t end = std::min(count, static_cast<std::size_t>(ToSamples(recipe.FadeOut)));
    for (std::vector<float>& side : sides)
    {
        // Counts back from the last sample, which becomes exactly 0. The fade is never longer than
        // the sound.
        for (std::size_t i = 0; i < end; i++)
            side[count - 1 - i] *= static_cast<float>(i) / static_cast<float>(end);
        side.front() = 0;
    }
}

std::shared_ptr<SoundClip> ToClip(const SoundSides& sides, bool isLoop)
{
    std::vector<std::int16_t> samples;
    for (const std::vector<float>& side : sides)
        for (const float sample : side)
            samples.push_back(static_cast<std::int16_t>(std::lrint(sample * 32767)));
    return std::make_shared<SoundClip>(samples, isLoop, static_cast<int>(sides.size()));
}

} // namespace

std::shared_ptr<SoundEvent> Synthesize(const SoundRecipe& recipe, std::string name)
{
    auto event = std::make_shared<SoundEvent>(std::move(name));
    event->Settings = recipe;
    for (int variation = 0; variation < recipe.Variations; variation++)
    {
        // The seed is the number of the variation, so each one differs from the others and comes
        // out the same on each run.
        Random random(static_cast<std::uint64_t>(variation) + 1);
        SoundSides whole(LayerSynthesis::SideCount(recipe),
                         std::vector<float>(static_cast<std::size_t>(ToSamples(recipe.Seconds))));
        for (const SoundLayer& layer : recipe.Layers)
        {
            // Up to half a semitone either way, about 3 %, drawn for each layer by itself. A
            // recipe with a single variation stays exactly in tune.
            const float detune = recipe.Variations > 1 ? std::exp2(random.Range(-0.5f, 0.5f) / 12) : 1;
            const LayerSynthesis part(recipe, layer, detune, random);
            for (std::size_t side = 0; side < whole.size(); side++)
                std::ranges::transform(whole[side], part.Sides()[side], whole[side].begin(), std::plus());
        }
        // Trimming comes first: Level then measures what the fade has left, and its gains keep the
        // zeros at the ends.
        Trim(whole, recipe);
        Level(whole, recipe.Loop);
        event->Variations.push_back(ToClip(whole, recipe.Loop));
    }
    return event;
}

} // namespace Engine
