/*
 * Measures how long the application takes to step through one second of 32 looping noise sounds
 * while the pitch of each changes in every frame. The sounds are made once, before the measured
 * loop.
 */
#include "engine/audio/SoundRecording.h"
#include "engine/audio/Sounds.h"
#include "engine/audio/recipes/SoundRecipe.h"
#include "engine/host/Application.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// 32 engines whose pitch never rests, for one second of 60 frames.
void SecondOfThirtyTwoVoices(benchmark::State& state)
{
    Application application;
    SoundRecipe recipe;
    // Leaves room for 32 voices of the same event, so none has to give way.
    recipe.MaxVoices = 32;
    recipe.Loop = true;
    recipe.Layers = {{.Wave = SoundWave::Noise}};
    const auto engine = Synthesize(recipe, "Engine");
    std::vector<PlayingSound> sounds;
    for (int i = 0; i < 32; i++)
        sounds.push_back(Sounds::Current().PlayUi(engine.get()));
    float semitones = 0;
    for (auto _ : state)
    {
        const SoundRecording recording;
        for (int frame = 0; frame < 60; frame++)
        {
            for (PlayingSound& sound : sounds)
                sound.SetSemitones(semitones += 0.1f);
            // Each frame adds 32 * 0.1 = 3.2 semitones, so the pitch falls back to 0 in every
            // fourth frame.
            semitones = semitones > 12 ? 0 : semitones;
            application.Step(1.0 / 60);
        }
    }
}

BENCHMARK(SecondOfThirtyTwoVoices)->Unit(benchmark::kMillisecond);

} // namespace
