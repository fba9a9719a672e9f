/*
 * Plays a fixed sequence of music and sounds through the game's own audio, then saves the
 * recording as a WAV file and a picture. The Director sets up an application, a scene with a
 * listener and the assets. Its Play moves time on in steps of 0.02 seconds, while the recording
 * gathers the samples. RecordMinute reads them when Play is over.
 */
#include "tools/sounds/Minute.h"

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioTypes.h"
#include "engine/audio/SoundRecording.h"
#include "engine/audio/Sounds.h"
#include "engine/audio/WavFile.h"
#include "engine/data/Assets.h"
#include "engine/data/DataTypes.h"
#include "engine/data/TypeRegistry.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Transform.h"
#include "tools/sounds/SoundPicture.h"

using namespace Engine;

namespace
{

class Director
{
public:
    Director()
    {
        // Types and decoders have to be registered before the first asset is loaded, which is the
        // mixer below.
        RegisterDataTypes(types);
        RegisterAudioTypes(types);
        AddAudioDecoders(assets);
        sounds.Mixer = assets.Load<AudioMixer>("Configs/AudioMixer");
        scene.Create("Camera").Add<AudioListener>();
    }

    // The waits, the drive and three fights of 4.8 seconds add up to about 56 seconds.
    void Play()
    {
        sounds.ListenerVolume = 0; // the load screen
        sounds.PlayMusic(Find("MenuMusic").get());
        Wait(5);
        sounds.ListenerVolume = 1;
        Wait(13);
        sounds.PlayMusic(Find("BattleMusic").get());
        Wait(4);
        Drive(14);
        Fight();
        // The same fight comes three times, and only the middle one is muted. The old level is
        // kept, so that the third sounds like the first.
        const float level = *sounds.Mixer->Level("SoundsVolume");
        sounds.Mixer->SetLevel("SoundsVolume", -81);
        Fight();
        sounds.Mixer->SetLevel("SoundsVolume", level);
        Fight();
        sounds.PlayMusic(Find("Win").get());
        Wait(6);
    }

    std::span<const float> Samples() const { return recording.Samples(); }

private:
    std::shared_ptr<SoundEvent> Find(const std::string& name) { return assets.Load<SoundEvent>("Sounds/" + name); }

    void Wait(double seconds)
    {
        for (; seconds > 0; seconds -= 0.02)
            application.Step(0.02);
    }

    /// From the left to the right, faster and faster.
    void Drive(double seconds)
    {
        SceneObject& tank = scene.Create("Tank");
        tank.GetTransform().SetPosition({-50, 0, 8});
        PlayingSound engine =
            sounds.Play(Find("EngineLoop").get(), tank.GetTransform(), {.FadeIn = 0.5f, .FadeOut = 0.5f});
        for (double time = 0; time < seconds; time += 0.02)
        {
            // Halfway, after 7 of 14 seconds, the tank is at x = 0 and the engine 6 semitones up.
            // At the end it is close to a whole octave.
            const auto share = static_cast<float>(time / seconds);
            tank.GetTransform().SetPosition({-50 + 100 * share, 0, 8});
            engine.SetSemitones(12 * share);
            application.Step(0.02);
        }
        engine.Stop();
    }

    void Fight()
    {
        SceneObject& place = scene.Create("Place");
        for (const char* name : {"Shot", "Explosion", "HitArmour", "ExplosionBig"})
        {
            // The place moves on before each sound: x is 6, 12, 18 and 24, so each one comes from
            // further to the right.
            place.GetTransform().SetPosition({place.GetTransform().Position().x + 6, 0, 15});
            sounds.Play(Find(name).get(), place.GetTransform());
            Wait(1.2);
        }
    }

    // Members are built from the top down and destroyed from the bottom up. The types must come
    // before the assets that are made with them, and the application outlives everything else
    // here.
    Application application;
    TypeRegistry types;
    Assets assets{types, FindAssetFolders()};
    Sounds& sounds = Sounds::Current();
    Scene scene = Scenes::Current().Create("Stage");
    SoundRecording recording;
};

} // namespace

void RecordMinute(const std::filesystem::path& folder)
{
    Director director;
    director.Play();
    // A view into the recording, so the director has to live until both files are written.
    const std::span<const float> samples = director.Samples();
    SaveWav(folder / "Minute.wav", samples);
    std::vector<std::vector<float>> sides(2);
    // The samples of both sides take turns, with the left one first.
    for (std::size_t i = 0; i < samples.size(); i++)
        sides[i % 2].push_back(samples[i]);
    DrawSound(sides, SoundClip::SampleRate).Save(folder / "Minute.png");
}
