#pragma once

#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundEvent.h"
#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/core/Ref.h"
#include "engine/core/Subscription.h"

#include <memory>
#include <vector>

namespace Engine
{

class AudioListener;
class SoundDevice;
class Transform;
class VoiceMixer;

struct SoundOptions
{
    float Volume = 1;
    float Semitones = 0;           // up or down
    float FadeIn = 0, FadeOut = 0; // seconds, of this playback alone
    bool Flat = false;             // heard alike from everywhere
};

/// One playback. Everything is harmless when it is over.
class PlayingSound
{
public:
    PlayingSound() = default;

    bool IsPlaying() const;

    /// Both may change at any time.
    void SetVolume(float volume);
    void SetSemitones(float semitones);

    void Stop(bool fade = true);

private:
    friend class Sounds;
    struct Voice;

    explicit PlayingSound(std::weak_ptr<Voice> voice) : voice(std::move(voice)) {}

    std::weak_ptr<Voice> voice;
};

/// Plays sound events: in the world, where they are weakened by distance and come from their side, on the screen, or as
/// music. They go by the player's time, whatever the battle's does. A missing event is silence. The setting
/// "record-sound" names a WAV file that takes everything down.
///
///     Sounds::Current().Play(config->ShotSound.get(), muzzle);
///     engine = Sounds::Current().Play(config->DriveSound.get(), GetTransform(), {.FadeIn = 0.3f, .FadeOut = 0.5f});
///     engine.SetSemitones(4 * load);
class Sounds
{
public:
    static Sounds& Current();

    Sounds();
    ~Sounds();
    Sounds(const Sounds&) = delete;
    Sounds& operator=(const Sounds&) = delete;

    /// Follows its owner. Once that is gone, a single sound ends where it is, and a loop fades out. While the owner is
    /// inactive, a loop is silent.
    PlayingSound Play(const SoundEvent* event, const Transform& owner, SoundOptions options = {});

    PlayingSound PlayUi(const SoundEvent* event, SoundOptions options = {});

    /// Music that is playing already goes on.
    PlayingSound PlayMusic(const SoundEvent* event, bool stopOthers = true, bool fade = true);

    void Stop(const SoundEvent* event, const Transform& owner, bool fade = true);
    void StopUi(const SoundEvent* event, bool fade = true);

    /// The levels of the groups. The composition root puts the game's own one here.
    std::shared_ptr<AudioMixer> Mixer = std::make_shared<AudioMixer>();

    /// Lies over everything, music too; 0 is silence.
    float ListenerVolume = 1;

private:
    friend class AudioListener;
    friend class SoundRecording;
    using Voice = PlayingSound::Voice;

    PlayingSound Start(const SoundEvent* event, SoundGroup group, const Transform* owner, SoundOptions options);
    bool MakeRoom(const SoundEvent& event);
    void Update();
    void Aim(Voice& voice);
    void HandOver();
    int FreePlace() const;
    void LetTimePass();

    std::unique_ptr<VoiceMixer> mixer;
    std::vector<std::shared_ptr<Voice>> voices; // the oldest first
    std::unique_ptr<SoundDevice> device;        // null while nobody can hear; goes before what it plays
    bool hasLookedForDevice = false;
    double time = 0; // in samples, not mixed yet

    std::vector<AudioListener*> listeners;
    Vec3 ears, right;
    bool hasEars = false;
    Random random; // of its own: the game's draws keep their order
    std::vector<float>* recording = nullptr;
    std::vector<float> tape; // for the setting "record-sound"
    std::vector<Subscription> subscriptions;
};

} // namespace Engine
