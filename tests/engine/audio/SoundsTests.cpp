/*
 * Plays a known tone through the application, records the output and measures parts of it. Studio
 * sets up the application, a scene with a listener and a source, and a recording; its Wait moves
 * time on, so a moment in the recording is the sum of the waits before it. Tests change something
 * between waits and afterwards read the matching stretch through Heard. Those stretches mostly
 * begin a little after the change, to leave time for fades.
 */
#include "engine/audio/AudioListener.h"
#include "engine/audio/SoundRecording.h"
#include "engine/audio/Sounds.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

using namespace Engine;

namespace
{

/// A pure tone of 480 Hz at half the loudest: as a loop it has no seam.
std::shared_ptr<SoundEvent> MakeTone(double seconds, SoundSettings settings = {})
{
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds * SoundClip::SampleRate));
    // One wave takes 100 samples, which is 480 Hz at 48,000 a second. Its lengths here are whole
    // numbers of waves, so the end meets the beginning. 16,384 of 32,768 gives the loudness of 0.5
    // that the tests reckon with.
    for (std::size_t i = 0; i < samples.size(); i++)
        samples[i] = static_cast<std::int16_t>(16384 * std::sin(2 * std::numbers::pi * static_cast<double>(i) / 100));
    auto event = std::make_shared<SoundEvent>("Tone");
    event->Settings = settings;
    event->Variations.push_back(std::make_shared<SoundClip>(samples, settings.Loop));
    return event;
}

/// What was heard in a part of a recording.
struct Heard
{
    Heard(const SoundRecording& recording, double from, double to)
    {
        // The recording holds left and right in turn, hence two values for each moment. The
        // stretch must already be recorded and must not be empty.
        const auto frame = [](double seconds) { return 2 * static_cast<std::size_t>(seconds * SoundClip::SampleRate); };
        const std::span<const float> part = recording.Samples().subspan(frame(from), frame(to) - frame(from));
        float before[2] = {part[0], part[1]};
        for (std::size_t i = 0; i < part.size(); i++)
        {
            float& loudest = i % 2 == 0 ? Left : Right;
            loudest = std::max(loudest, std::abs(part[i]));
            Leap = std::max(Leap, std::abs(part[i] - before[i % 2]));
            // Counts where the left side rises through zero. Each wave does so once, so 432 times
            // in 0.9 seconds add up to 480 Hz.
            if (i % 2 == 0 && before[0] < 0 && part[i] >= 0) Frequency += 1 / (to - from);
            before[i % 2] = part[i];
        }
    }

    float Left = 0, Right = 0; // the loudest sample
    float Leap = 0;            // the greatest step between two samples: a click
    double Frequency = 0;
};

class Studio
{
public:
    Studio() { listener.Add<AudioListener>(); }

    void Wait(double seconds)
    {
        // The missing millisecond keeps rounding errors from adding a step: 0.5 seconds are 25
        // steps of 0.02.
        for (double end = seconds - 0.001; end > 0; end -= 0.02)
            application.Step(0.02);
    }

    // Comes first, since the members below ask for the current Sounds and Scenes while they are
    // initialized.
    Application application;
    Sounds& sounds = Sounds::Current();
    Scene scene = Scenes::Current().Create("Studio");
    SceneObject& listener = scene.Create("Camera");
    SceneObject& source = scene.Create("Source");
    SoundRecording recording;
};

TEST(Sounds, ChangeLoudnessAndPitchWhileTheyPlayWithoutClicks)
{
    Studio studio;
    const auto tone = MakeTone(1, {.Loop = true});
    PlayingSound sound = studio.sounds.PlayUi(tone.get(), {.FadeIn = 0.5f, .FadeOut = 0.5f});
    studio.Wait(1);
    sound.SetVolume(0.5f);
    studio.Wait(1);
    sound.SetSemitones(12);
    studio.Wait(1);
    sound.Stop();
    studio.Wait(1);
    EXPECT_FALSE(sound.IsPlaying());
    // A handle may still be used when its sound has ended.
    sound.SetVolume(1);

    // The fade in takes 0.5 seconds, so at 0.26 the tone has come to about half of its 0.5.
    EXPECT_NEAR(Heard(studio.recording, 0, 0.26).Left, 0.25, 0.03);
    EXPECT_NEAR(Heard(studio.recording, 0.6, 1).Left, 0.5, 0.01);
    EXPECT_NEAR(Heard(studio.recording, 1.1, 2).Left, 0.25, 0.01);
    EXPECT_NEAR(Heard(studio.recording, 1.1, 2).Frequency, 480, 3);
    EXPECT_NEAR(Heard(studio.recording, 2.1, 3).Frequency, 960, 3);
    // Stopped at 3 seconds, the sound is halfway through its fade out at 3.25: half of 0.25.
    EXPECT_NEAR(Heard(studio.recording, 3.25, 3.5).Left, 0.125, 0.02);
    EXPECT_EQ(Heard(studio.recording, 3.6, 4).Left, 0);
    // The tone's own steepest step is 0.5 * 2π / 100, about 0.031. An octave higher at half the
    // loudness it is the same, so anything above 0.035 is a click.
    EXPECT_LT(Heard(studio.recording, 0, 4).Leap, 0.035); // of the tone itself
}

TEST(Sounds, AreWeakenedByDistanceAndComeFromTheirSide)
{
    Studio studio;
    const auto tone = MakeTone(1, {.MinDistance = 10, .MaxDistance = 110, .Loop = true});
    studio.sounds.Play(tone.get(), studio.source.GetTransform());
    // The listener stays where it was made. 5 is within MinDistance and gives the full 0.5. 60 is
    // halfway from 10 to 110, where a quarter is left, 0.125, and not half. 200 lies beyond
    // MaxDistance and is silent. A source straight above favours no side.
    for (const Vec3 place : {Vec3(0, 0, 5), Vec3(60, 0, 0), Vec3(0, 60, 0), Vec3(-200, 0, 0)})
    {
        studio.source.GetTransform().SetPosition(place);
        studio.Wait(0.5);
    }
    const Heard near(studio.recording, 0.1, 0.5), right(studio.recording, 0.6, 1), above(studio.recording, 1.1, 1.5);
    EXPECT_NEAR(near.Left, 0.5, 0.01);
    EXPECT_NEAR(right.Right, 0.125, 0.01);
    EXPECT_LT(right.Left, 0.03);
    EXPECT_NEAR(above.Left, above.Right, 0.001);
    EXPECT_EQ(Heard(studio.recording, 1.6, 2).Left, 0);
}

TEST(Sounds, FollowTheFateOfTheirOwner)
{
    Studio studio;
    const auto loop = MakeTone(1, {.Loop = true}), shot = MakeTone(1);
    PlayingSound engine = studio.sounds.Play(loop.get(), studio.source.GetTransform());
    studio.Wait(0.5);
    studio.source.SetActive(false);
    studio.Wait(0.5);
    // An inactive owner silences its loop without ending it, so the sound is heard again once the
    // owner is active.
    EXPECT_TRUE(engine.IsPlaying());
    studio.source.SetActive(true);
    studio.Wait(0.5);
    Destroy(studio.source);
    studio.Wait(0.5);
    EXPECT_FALSE(engine.IsPlaying());
    EXPECT_GT(Heard(studio.recording, 0.1, 0.5).Left, 0.4);
    EXPECT_EQ(Heard(studio.recording, 0.6, 1).Left, 0);
    EXPECT_GT(Heard(studio.recording, 1.1, 1.5).Left, 0.4);
    EXPECT_EQ(Heard(studio.recording, 1.8, 2).Left, 0);

    SceneObject& shell = studio.scene.Create("Shell");
    const PlayingSound bang = studio.sounds.Play(shot.get(), shell.GetTransform());
    Destroy(shell);
    studio.Wait(0.5);
    // A loop ends with its owner, but a sound that ends by itself plays on after the owner is
    // destroyed.
    EXPECT_TRUE(bang.IsPlaying());
    EXPECT_GT(Heard(studio.recording, 2.1, 2.5).Left, 0.4);
}

TEST(Sounds, ObeyTheMixerAndTheListenerVolume)
{
    Studio studio;
    const auto tone = MakeTone(1, {.Loop = true});
    studio.sounds.PlayMusic(tone.get());
    studio.sounds.ListenerVolume = 0;
    studio.Wait(0.5);
    // The volume was set after PlayMusic but before the first step, so not one sample may slip
    // through at the old volume.
    EXPECT_EQ(Heard(studio.recording, 0, 0.5).Left, 0); // from the first sample on
    studio.sounds.ListenerVolume = 1;
    AudioMixer& mixer = *studio.sounds.Mixer;
    const auto level = [&](std::string_view name, float decibels) {
        EXPECT_TRUE(mixer.SetLevel(name, decibels));
        studio.Wait(0.5);
    };
    level("MusicVolume", -6.02f);
    level("MusicVolume", -81);
    level("MusicVolume", -6.02f);
    level("UiVolume", -81);
    studio.sounds.ListenerVolume = 0;
    studio.Wait(0.5);
    // One value for each change since 0.5 seconds, in order: -6.02 decibels halve the tone to
    // 0.25, -81 silence it, and the level for the user interface leaves music alone. The last is
    // the listener's volume of 0. Stretch i begins 0.2 seconds after its change.
    const float expected[] = {0.25, 0, 0.25, 0.25, 0};
    for (int i = 0; i < 5; i++)
        EXPECT_NEAR(Heard(studio.recording, 0.5 * i + 0.7, 0.5 * i + 1).Left, expected[i], 0.01) << i;
    EXPECT_EQ(mixer.Level("MusicVolume"), -6.02f);
    EXPECT_FALSE(mixer.SetLevel("Other", 0));
}

TEST(Sounds, GiveWayToNewerOnesWhenTheyHaveBeenHeard)
{
    Studio studio;
    const auto splash = MakeTone(1, {.MaxVoices = 2}), engine = MakeTone(1, {.MaxVoices = 1, .Loop = true});
    const auto play = [&](const auto& event) { return studio.sounds.PlayUi(event.get()); };
    // With two voices taken by sounds that have just begun, the third is refused. A loop is
    // treated otherwise: the newer engine replaces the older at once.
    const PlayingSound first = play(splash), second = play(splash), third = play(splash);
    const PlayingSound oldEngine = play(engine), newEngine = play(engine);
    studio.Wait(0.18);
    const PlayingSound fourth = play(splash);
    for (const PlayingSound& sound : {first, second, newEngine})
        EXPECT_TRUE(sound.IsPlaying());
    for (const PlayingSound& sound : {third, fourth, oldEngine})
        EXPECT_FALSE(sound.IsPlaying());

    studio.Wait(0.04);
    // At 0.22 seconds the first splash has been heard for long enough to give way, which it had
    // not at 0.18. The oldest goes and the second stays.
    const PlayingSound fifth = play(splash);
    studio.Wait(0.1);
    EXPECT_FALSE(first.IsPlaying());
    EXPECT_TRUE(second.IsPlaying());
    EXPECT_TRUE(fifth.IsPlaying());
}

TEST(Sounds, NeverClip)
{
    Studio studio;
    std::vector<PlayingSound> many;
    const auto loop = MakeTone(1, {.MaxVoices = 100, .Loop = true}), blast = MakeTone(1, {.MaxVoices = 100});
    many.push_back(studio.sounds.PlayMusic(loop.get()));
    for (int i = 0; i < 40; i++)
        many.push_back(studio.sounds.PlayUi(blast.get()));
    studio.Wait(0.5);
    // 41 sounds were asked for and 32 may play at once. The music was the first and must not be
    // pushed out by what followed.
    EXPECT_EQ(std::ranges::count_if(many, &PlayingSound::IsPlaying), 32);
    EXPECT_TRUE(many.front().IsPlaying());
    const Heard all(studio.recording, 0, 0.5);
    // 32 equal tones of 0.5 would add up to 16. The output has to stay below the limit, yet close
    // to it and not be turned down far.
    EXPECT_LE(all.Left, 0.81);
    EXPECT_GT(all.Left, 0.75);
}

TEST(Sounds, ThatGiveWayAtOnceAreNeverHeard)
{
    Studio studio;
    const auto splinter = MakeTone(1, {.Volume = 0.1f, .MaxVoices = 1, .Loop = true});
    for (int i = 0; i < 10; i++)
        studio.sounds.PlayUi(splinter.get());
    studio.Wait(0.1);
    // One voice at a volume of 0.1 gives 0.05. If the nine replaced loops were still heard while
    // they fade, it would be more.
    EXPECT_NEAR(Heard(studio.recording, 0, 0.1).Left, 0.05, 0.005);
}

TEST(Sounds, ThatAreNoNumberDrownNoOthers)
{
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    constexpr float endless = std::numeric_limits<float>::infinity();

    const struct
    {
        std::string_view Name;
        Vec3 Place;
        SoundOptions Options;
    } cases[] = {
        {"a place that is none", {none, 0, 0}, {}},
        {"a place without end", {endless, 0, 0}, {}},
        {"a loudness that is none", {}, {.Volume = none}},
        {"a pitch that is none", {}, {.Volume = 0, .Semitones = none}},
        {"a pitch without end", {}, {.Volume = 0, .Semitones = endless}},
        {"a pitch beyond all measure", {}, {.Volume = 0, .Semitones = 1000}},
    };

    for (const auto& [name, place, options] : cases)
    {
        SCOPED_TRACE(name);
        Studio studio;
        const auto loop = MakeTone(0.1, {.Loop = true}), tone = MakeTone(1);
        studio.source.GetTransform().SetPosition(place);
        studio.sounds.Play(loop.get(), studio.source.GetTransform(), options);
        studio.sounds.PlayUi(tone.get());
        studio.Wait(0.4);
        // A single sample that is no number would spoil any sum it enters, so the ordinary tone
        // must come through at its full 0.5.
        EXPECT_NEAR(Heard(studio.recording, 0.2, 0.4).Left, 0.5, 0.01);
    }
}

TEST(SoundEvent, ComesBackFromItsFileAndRefusesDamagedOnes)
{
    const auto event = MakeTone(0.01, {.Volume = 0.5f, .Loop = true});
    const std::string file = event->ToFile();
    const auto read = SoundEvent::FromFile("Tone", file);
    EXPECT_EQ(read->Settings.Volume, 0.5f);
    ASSERT_EQ(read->Variations.size(), 1u);
    EXPECT_EQ(read->ToFile(), file);
    // A file may break off near its beginning or lack just its last byte.
    for (const std::size_t size : {std::size_t(20), file.size() - 1})
        EXPECT_THROW(SoundEvent::FromFile("Tone", file.substr(0, size)), InvalidDataError);
    const std::string_view channels = "\"Channels\":1";
    // Each replacement is as long as the text it replaces, so nothing else in the file moves and
    // the number of channels is the one thing wrong.
    for (const std::string_view wrong : {"\"Channels\":0", "\"Channels\":9"})
        EXPECT_THROW(
            SoundEvent::FromFile("Tone", std::string(file).replace(file.find(channels), channels.size(), wrong)),
            InvalidDataError);
}

} // namespace
