#include "engine/audio/Sounds.h"

#include "engine/async/FrameLoop.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/WavFile.h"
#include "engine/audio/internal/SoundDevice.h"
#include "engine/audio/internal/VoiceMixer.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Engine
{

namespace
{

const Setting RecordSetting("record-sound", "FILE", "keeps all that is heard, as a WAV file");

constexpr std::size_t MostVoices = 32;
constexpr double ShortestLife = 0.2; // seconds for which a sound is heard before others of its kind take its place
constexpr float LoopEnd = 0.2f;      // seconds in which a loop fades when its owner is gone
constexpr float MusicEnd = 1.5f;     // and music when other music begins
constexpr float MostOctaves = 5;     // up or down

/// One voice that is no number would drown all others.
float NumberOr(float fallback, float value)
{
    return std::isfinite(value) ? value : fallback;
}

} // namespace

struct PlayingSound::Voice
{
    std::shared_ptr<const SoundClip> Clip;
    SoundSettings Settings;
    SoundOptions Options;
    SoundGroup Group = SoundGroup::Sounds;
    int Event = 0; // its id
    Moment MayGiveWay{ShortestLife, Time::Unscaled};
    Ref<const Transform> Owner;
    Vec3 Position;
    float Semitones = 0; // drawn at the start
    int Place = -1;      // in the mixer, once it knows of it
    VoiceTarget Target;
    bool IsEnding = false;
    float EndSeconds = -1; // for the mixer; negative when it knows

    void End(float seconds)
    {
        if (std::exchange(IsEnding, true)) return;
        EndSeconds = seconds;
    }
};

bool PlayingSound::IsPlaying() const
{
    return !voice.expired();
}

void PlayingSound::SetVolume(float volume)
{
    if (const auto playing = voice.lock()) playing->Options.Volume = volume;
}

void PlayingSound::SetSemitones(float semitones)
{
    if (const auto playing = voice.lock()) playing->Options.Semitones = semitones;
}

void PlayingSound::Stop(bool fade)
{
    if (const auto playing = voice.lock()) playing->End(fade ? playing->Options.FadeOut : 0);
}

Sounds& Sounds::Current()
{
    return Application::Current().Shared<Sounds>();
}

Sounds::Sounds() : mixer(std::make_unique<VoiceMixer>())
{
    Application& application = Application::Current();
    subscriptions.push_back(application.On(FrameStep::Cameras, [this] { Update(); }));
    subscriptions.push_back(application.PauseChanged.Subscribe([this](bool isPaused) {
        if (device) device->SetPaused(isPaused);
    }));
    if (const std::string file = application.Settings().Text(RecordSetting); !file.empty())
    {
        recording = &tape;
        subscriptions.push_back(application.Quitting.Subscribe([this, file] {
            device.reset();
            SaveWav(file, tape);
        }));
    }
}

Sounds::~Sounds() = default;

// ---- What the game asks for

PlayingSound Sounds::Play(const SoundEvent* event, const Transform& owner, SoundOptions options)
{
    return Start(event, SoundGroup::Sounds, &owner, options);
}

PlayingSound Sounds::PlayUi(const SoundEvent* event, SoundOptions options)
{
    return Start(event, SoundGroup::Ui, nullptr, options);
}

PlayingSound Sounds::PlayMusic(const SoundEvent* event, bool stopOthers, bool fade)
{
    std::shared_ptr<Voice> same;
    for (const auto& voice : voices)
    {
        if (voice->Group != SoundGroup::Music || voice->IsEnding) continue;
        if (event && voice->Event == event->InstanceId())
            same = voice;
        else if (stopOthers)
            voice->End(fade ? std::max(voice->Options.FadeOut, MusicEnd) : 0);
    }
    return same ? PlayingSound(same) : Start(event, SoundGroup::Music, nullptr, {});
}

void Sounds::Stop(const SoundEvent* event, const Transform& owner, bool fade)
{
    for (const auto& voice : voices)
        if (event && voice->Event == event->InstanceId() && voice->Owner == Ref(owner))
            voice->End(fade ? voice->Options.FadeOut : 0);
}

void Sounds::StopUi(const SoundEvent* event, bool fade)
{
    for (const auto& voice : voices)
        if (event && voice->Event == event->InstanceId() && voice->Owner.IsEmpty())
            voice->End(fade ? voice->Options.FadeOut : 0);
}

PlayingSound Sounds::Start(const SoundEvent* event, SoundGroup group, const Transform* owner, SoundOptions options)
{
    if (!event || event->Variations.empty() || !MakeRoom(*event)) return {};
    auto voice = std::make_shared<Voice>();
    voice->Clip =
        event->Variations[static_cast<std::size_t>(random.Range(0, static_cast<int>(event->Variations.size())))];
    voice->Settings = event->Settings;
    voice->Options = options;
    voice->Group = group;
    voice->Event = event->InstanceId();
    voice->Owner = owner;
    voice->Semitones = random.Range(event->Settings.Pitch.x, event->Settings.Pitch.y);
    voices.push_back(voice);
    return PlayingSound(voice);
}

/// For one more voice of this event: the oldest gives way, and of all others the oldest that would end by itself. False
/// when the event has as many as it may, and none of them has been heard for long enough.
bool Sounds::MakeRoom(const SoundEvent& event)
{
    int same = 0;
    std::size_t all = 0;
    Voice *oldestSame = nullptr, *oldest = nullptr;
    for (const auto& voice : voices)
    {
        if (voice->IsEnding) continue;
        all++;
        if (!oldest || (oldest->Settings.Loop && !voice->Settings.Loop)) oldest = voice.get();
        if (voice->Event != event.InstanceId()) continue;
        same++;
        if (!oldestSame) oldestSame = voice.get();
    }
    if (oldestSame && same >= event.Settings.MaxVoices)
    {
        const bool isShort = !event.Settings.Loop && event.Settings.Group != SoundGroup::Music;
        if (isShort && !oldestSame->MayGiveWay.HasCome()) return false;
        oldestSame->End(0);
    }
    else if (all >= MostVoices)
        oldest->End(0);
    return true;
}

// ---- What becomes of it, once a frame

void Sounds::Update()
{
    if (voices.empty() && !recording)
    {
        if (device) device->SetPaused(true);
        return;
    }
    if (!listeners.empty())
    {
        const Transform& head = listeners.back()->GetTransform();
        ears = head.Position();
        right = head.Right();
        hasEars = true;
    }
    for (const auto& voice : voices)
        Aim(*voice);
    HandOver();
    LetTimePass();
}

/// How loud it is at each ear, and how high.
void Sounds::Aim(Voice& voice)
{
    const bool isOwned = !voice.Owner.IsEmpty(), isLoop = voice.Settings.Loop;
    const Transform* const owner = voice.Owner.Get();
    if (owner) voice.Position = owner->Position();
    if (isOwned && !owner && isLoop) voice.End(std::max(voice.Options.FadeOut, LoopEnd));

    float volume = voice.Options.Volume * voice.Settings.Volume * Mixer->Gain(voice.Group);
    if (owner && isLoop && !owner->Object().IsActive()) volume = 0;
    float side = 0;
    if (isOwned && hasEars && !voice.Options.Flat)
    {
        const auto& [near, far] = std::pair(voice.Settings.MinDistance, voice.Settings.MaxDistance);
        const Vec3 way = voice.Position - ears;
        const float distance = Length(way);
        const float closeness = Clamp01((far - distance) / std::max(far - near, 0.01f));
        volume *= closeness * closeness;
        side = Dot(way, right) / std::max({distance, near, 0.01f});
    }
    constexpr float turn = 0.45f * std::numbers::pi_v<float>; // the far ear still hears a little
    const float octaves = NumberOr(0, (voice.Semitones + voice.Options.Semitones) / 12);
    voice.Target = {.Left = NumberOr(0, volume * std::cos(std::max(side, 0.f) * turn)),
                    .Right = NumberOr(0, volume * std::cos(std::max(-side, 0.f) * turn)),
                    .Rate = std::exp2(std::clamp(octaves, -MostOctaves, MostOctaves))};
}

void Sounds::HandOver()
{
    const std::scoped_lock lock(mixer->Mutex);
    mixer->SetVolume(ListenerVolume);
    std::erase_if(voices, [&](const auto& voice) { // over, or cut off before it began
        return voice->Place >= 0 ? mixer->IsOver(voice->Place) : voice->EndSeconds == 0;
    });
    for (const auto& voice : voices)
    {
        if (voice->Place >= 0)
            mixer->Set(voice->Place, voice->Target);
        else if ((voice->Place = FreePlace()) >= 0)
            mixer->Start(voice->Place, *voice->Clip, voice->Settings.Loop, voice->Options.FadeIn, voice->Target);
        if (voice->Place >= 0 && voice->EndSeconds >= 0)
            mixer->FadeOut(voice->Place, std::exchange(voice->EndSeconds, -1.f));
    }
}

/// In the mixer; -1 when there is none until something has faded.
int Sounds::FreePlace() const
{
    for (int place = 0; place < VoiceMixer::VoiceCount; place++)
        if (std::ranges::find(voices, place, [](const auto& voice) { return voice->Place; }) == voices.end())
            return place;
    return -1;
}

/// A loudspeaker asks for samples by itself. Without one, the frames say how much time goes by.
void Sounds::LetTimePass()
{
    Application& application = Application::Current();
    const bool canBeHeard = !application.IsStepped() && application.Display().What() == Display::Kind::Window;
    if (canBeHeard && !std::exchange(hasLookedForDevice, true)) device = SoundDevice::Open(*mixer, recording);
    if (device) return device->SetPaused(false);

    time += Clock::Current().UnscaledDelta() * SoundClip::SampleRate;
    const auto frames = static_cast<int>(std::min(time, 1e9));
    time -= frames;
    if (!recording) return mixer->Skip(frames);
    const std::size_t before = recording->size();
    recording->resize(before + 2 * static_cast<std::size_t>(frames));
    mixer->Mix(std::span(*recording).subspan(before));
}

} // namespace Engine
