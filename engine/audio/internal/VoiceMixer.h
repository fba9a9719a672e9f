#pragma once

#include "engine/audio/SoundEvent.h"

#include <array>
#include <mutex>
#include <span>

namespace Engine
{

/// Where a voice is on its way to. It gets there within a few milliseconds, without a click.
struct VoiceTarget
{
    float Left = 0, Right = 0; // loudness; 1 is as recorded
    float Rate = 1;            // how fast it plays, and so how high
};

/// Adds up all voices. One thread calls Mix, which never allocates, logs or waits for long; the others hand their
/// changes over while they hold the mutex. It knows nothing of events and places.
class VoiceMixer
{
public:
    /// More than are ever meant to be heard: what gives way needs a moment to fade.
    static constexpr int VoiceCount = 48;

    mutable std::mutex Mutex;

    // ---- With the mutex held. The clip stays with its owner until the voice is over or has another one.

    void Start(int voice, const SoundClip& clip, bool isLoop, double fadeInSeconds, VoiceTarget target);

    void Set(int voice, VoiceTarget target) { voices[voice].Target = target; }

    /// It is over when it can't be heard any more.
    void FadeOut(int voice, double seconds);

    bool IsOver(int voice) const { return !voices[voice].Clip; }

    /// Lies over everything.
    void SetVolume(float value);

    // ---- Takes the mutex.

    /// The next moments: left and right in turns, from -1 to 1.
    void Mix(std::span<float> output);

    /// The same time goes by, and nobody listens.
    void Skip(int frames);

private:
    static constexpr int ChunkSize = 64;

    struct Chunk
    {
        std::array<float, ChunkSize> Left{}, Right{};
        float Limit = 1; // no louder than this, or it would clip
    };

    struct Voice
    {
        const SoundClip* Clip = nullptr; // null when there is nothing to play
        double Position = 0;
        bool IsLoop = false;
        VoiceTarget Now, Target;
        float Fade = 1, FadeStep = 0;         // a step each sample
        int Piece = -1;                       // of the clip: it lies unpacked here
        std::array<SoundClip::Piece, 2> Ears; // only the first when the clip has one channel
    };

    void MixChunk();
    static void Mix(Voice& voice, Chunk& chunk);
    static void Advance(Voice& voice, int frames);

    std::array<Voice, VoiceCount> voices;
    float volume = 1, targetVolume = 1;
    Chunk coming, ready; // the limiter looks ahead by one chunk
    float limit = 1;
    int taken = ChunkSize; // of what is ready
};

} // namespace Engine
