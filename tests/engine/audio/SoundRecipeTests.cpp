/*
 * Turns recipes written as JSON into sounds and measures the samples: loudness, peak, silent ends,
 * sides, packing loss and the seam of loops. Make parses and synthesizes a recipe, and SamplesOf
 * brings the first channel to a range of -1 to 1 for comparison. Faults are collected in a list by
 * Parse and not thrown, which the last case uses to check their texts and places.
 */
#include "engine/audio/recipes/SoundLevel.h"
#include "engine/audio/recipes/SoundRecipe.h"
#include "engine/core/Random.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

std::shared_ptr<SoundEvent> Make(std::string_view text)
{
    std::vector<JsonError> faults;
    const SoundRecipe recipe = SoundRecipe::Parse(text, faults);
    // A fault in a recipe fails the test that uses it but does not stop it, so the message stands
    // beside whatever fails later.
    for (const JsonError& fault : faults)
        ADD_FAILURE() << fault.what();
    return Synthesize(recipe, "Test");
}

std::vector<float> SamplesOf(const SoundClip& clip)
{
    std::vector<float> samples;
    for (const std::int16_t sample : clip.Samples(0))
        samples.push_back(sample / 32768.f);
    return samples;
}

TEST(SoundRecipe, MakesSoundsOfOneLoudnessThatBeginAndEndInSilence)
{
    const std::string_view recipes[] = {
        R"({ "Seconds": 1, "Variations": 2, "Layers": [{ "Wave": "Noise", "Decay": 2, "LowPass": [6000, 200] }] })",
        R"({ "Seconds": 1, "Layers": [{ "Wave": "Saw", "Frequency": 55, "Drive": 1 }, { "Gain": 0.5, "Echo": [0.1, 0.5] }] })",
        R"({ "Seconds": 2, "Tempo": 90, "Layers": [{ "Wave": "Square", "Notes": "A2 . C#3 | - x", "Spread": 0.1 }] })",
    };
    for (const std::string_view recipe : recipes)
    {
        const auto event = Make(recipe);
        // Making a recipe twice must give the same bytes, noise and spread included; variations of
        // one event must differ all the same.
        EXPECT_EQ(event->ToFile(), Make(recipe)->ToFile());
        const std::vector<float> samples = SamplesOf(*event->Variations[0]);
        EXPECT_NEAR(Loudness(samples), -15, 1) << recipe;
        // A peak of 0.709 lies about 3 decibels below the loudest sample possible.
        EXPECT_LE(std::ranges::max(samples), 0.709f);
        EXPECT_EQ(samples.front(), 0);
        EXPECT_NEAR(samples.back(), 0, 0.001);
        if (event->Variations.size() > 1) EXPECT_NE(samples, SamplesOf(*event->Variations[1]));
    }
}

TEST(SoundRecipe, GivesMusicASideForEachEar)
{
    const auto clipOf = [](std::string_view settings) {
        // The recipe is left open after its layers, so that the settings can be added before the
        // closing brace.
        const auto event = Make(R"({ "Seconds": 1, "Layers": [{ "Side": -0.6 }], )" + std::string(settings) + "}");
        return SoundEvent::FromFile("Test", event->ToFile())->Variations.front();
    };
    const auto music = clipOf(R"("Group": "Music")"), sound = clipOf(R"("Group": "Ui")");
    ASSERT_EQ(music->Channels(), 2);
    EXPECT_EQ(music->Count(), 48'000);
    // A side of -0.6 favours the left ear, yet the right one must still hear something. In the
    // group "Ui" the same layer stays a single channel.
    EXPECT_GT(std::ranges::max(music->Samples(0)), 2 * std::ranges::max(music->Samples(1)));
    EXPECT_GT(std::ranges::max(music->Samples(1)), 1000);
    EXPECT_EQ(sound->Channels(), 1);
}

/// What packing loses of a sound, in decibels below it.
TEST(SoundClip, LosesNothingThatCanBeHeard)
{
    constexpr int count = 48'000;
    Random random(1);
    std::vector<std::int16_t> chord, drum, quietest;
    for (int i = 0; i < count; i++)
    {
        // The beat starts anew every quarter of a second, by which time the drum has faded to
        // exp(-5), less than a hundredth.
        const double time = i / 48'000.0, beat = std::fmod(time, 0.25);
        const double tones = std::sin(691 * time) + std::sin(1036 * time) + std::sin(2764 * time);
        // Three sines reach 3 at most, so 24,000 still fits into 16 bits.
        chord.push_back(static_cast<std::int16_t>(8000 * tones));
        drum.push_back(static_cast<std::int16_t>(30'000 * std::exp(-20 * beat) * random.Range(-1.f, 1.f)));
        quietest.push_back(static_cast<std::int16_t>(random.Range(-1, 2)));
    }
    const auto lossOf = [](std::span<const std::int16_t> samples) {
        const std::vector<std::int16_t> unpacked = SoundClip(samples, true).Samples(0);
        // Starts just above zero, so that a sound unpacked without loss does not divide by zero.
        double power = 0, lost = 1e-9;
        for (int i = 0; i < count; i++)
        {
            power += samples[i] * samples[i];
            lost += (samples[i] - unpacked[i]) * (samples[i] - unpacked[i]);
        }
        return 10 * std::log10(power / lost);
    };
    // 60 decibels allow a millionth of the power to be lost, 20 a hundredth. For the quietest, one
    // sample that is off by 1 would already push the result below 60, so 100 asks for an exact
    // copy.
    EXPECT_GT(lossOf(chord), 60);
    EXPECT_GT(lossOf(drum), 20);
    EXPECT_GT(lossOf(quietest), 100);
}

TEST(SoundRecipe, ClosesLoopsWithoutASeam)
{
    // The rates do not fit the loop: 43.21 Hz makes no whole number of waves in one second, so
    // simply cutting the sound there would leave a step.
    const std::string_view layers[] = {
        R"({ "Wave": "Sine", "Frequency": 43.21, "Tremolo": [3.3, 0.9] })",
        R"({ "Wave": "Noise", "LowPass": 200, "Tremolo": [1.7, 0.5] })",
        R"({ "Frequency": 220, "Notes": "x - - - x", "Decay": 0.9, "Echo": [0.21, 0.6] })",
    };
    for (const std::string_view layer : layers)
    {
        const auto event = Make(R"({ "Seconds": 1, "Loop": true, "Layers": [)" + std::string(layer) + "] }");
        const std::vector<float> samples = SamplesOf(*event->Variations[0]);
        float leap = 0; // the greatest between two samples anywhere
        for (std::size_t i = 1; i < samples.size(); i++)
            leap = std::max(leap, std::abs(samples[i] - samples[i - 1]));
        // Going from the last sample back to the first may be no greater a step than those inside
        // the sound. The limit on leap below keeps a click inside from loosening this bound.
        EXPECT_LE(std::abs(samples.front() - samples.back()), leap) << layer;
        EXPECT_NEAR(samples.front(), 0, leap) << layer;
        EXPECT_LT(leap, 0.05) << layer;
    }
}

TEST(SoundRecipe, TellsAuthorsWhatIsWrongAndWhere)
{
    std::vector<JsonError> faults;
    SoundRecipe::Parse(
        "{ \"Seconds\": 1,\n  \"Layers\": [{ \"Notes\": \"H2\" },\n  { \"Frequency\": [0, 1] }, { \"Pich\": 1 }] }",
        faults);
    ASSERT_EQ(faults.size(), 3u);
    EXPECT_NE(std::string(faults[0].what()).find("\"H2\" is no note"), std::string::npos) << faults[0].what();
    // Layers count from 0 and lines from 1: the faulty frequency is in the second layer, on the
    // third line of the text.
    EXPECT_EQ(faults[1].Path(), "Layers[1].Frequency");
    EXPECT_EQ(faults[1].Line(), 3);
    EXPECT_NE(std::string(faults[2].what()).find("Pich"), std::string::npos);

    // None of these could be made, or ever be done.
    for (const std::string_view layer : {R"({ "Notes": "|" })", R"({ "Notes": "A2", "Beats": 0 })",
                                         R"({ "Start": -1 })", R"({ "Attack": -1 })", R"({ "Decay": -1 })"})
    {
        // Faults of the layer before must not count towards this one.
        faults.clear();
        SoundRecipe::Parse(R"({ "Layers": [)" + std::string(layer) + "] }", faults);
        EXPECT_EQ(faults.size(), 1u) << layer;
    }
}

} // namespace
