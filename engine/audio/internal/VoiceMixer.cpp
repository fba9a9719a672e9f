#include "engine/audio/internal/VoiceMixer.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

constexpr float Approach = 0.25f;      // of the way to a target, in each chunk: about 5 ms
constexpr float Inaudible = 1e-5f;     // -100 dB
constexpr float Ceiling = 0.8f;        // the loudest sample; the wave between two of them may rise higher
constexpr float Recovery = 0.004f;     // of the limiter in each chunk: a third of a second after a hard blow
constexpr double ShortestFade = 0.005; // seconds; a harder cut would click

float StepTowards(float now, float target)
{
    const float rest = target - now;
    return std::abs(rest) < Inaudible ? target : now + rest * Approach;
}

/// The value between the samples at and behind `at`, on a smooth curve through four of them.
float Interpolate(const std::int16_t* at, float t)
{
    const float a = at[-1], b = at[0], c = at[1], d = at[2];
    const float slope = 0.5f * (c - a);
    const float bend = a - 2.5f * b + 2 * c - 0.5f * d;
    const float twist = 0.5f * (d - a) + 1.5f * (b - c);
    return ((twist * t + bend) * t + slope) * t + b;
}

} // namespace

void VoiceMixer::Start(int voice, const SoundClip& clip, bool isLoop, double fadeInSeconds, VoiceTarget target)
{
    const auto fadeIn = static_cast<float>(fadeInSeconds * SoundClip::SampleRate);
    voices[voice] = {.Clip = clip.Count() > 0 ? &clip : nullptr,
                     .IsLoop = isLoop,
                     .Now = target,
                     .Target = target,
                     .Fade = fadeIn > 1 ? 0.f : 1.f,
                     .FadeStep = fadeIn > 1 ? 1 / fadeIn : 0};
}

void VoiceMixer::FadeOut(int voice, double seconds)
{
    voices[voice].FadeStep = static_cast<float>(-1 / (std::max(seconds, ShortestFade) * SoundClip::SampleRate));
}

void VoiceMixer::SetVolume(float value)
{
    targetVolume = value;
    const bool isSilent = std::ranges::none_of(voices, [](const Voice& voice) { return voice.Clip; });
    if (isSilent) volume = value;
}

void VoiceMixer::Mix(std::span<float> output)
{
    const std::scoped_lock lock(Mutex);
    for (std::size_t i = 0; i + 1 < output.size(); i += 2)
    {
        if (taken == ChunkSize) MixChunk();
        output[i] = ready.Left[taken];
        output[i + 1] = ready.Right[taken++];
    }
}

void VoiceMixer::MixChunk()
{
    Chunk next;
    for (Voice& voice : voices)
        if (voice.Clip) Mix(voice, next);

    const float nextVolume = StepTowards(volume, targetVolume);
    float loudest = Ceiling;
    for (int i = 0; i < ChunkSize; i++)
    {
        const float share = std::lerp(volume, nextVolume, static_cast<float>(i) / ChunkSize);
        next.Left[i] *= share;
        next.Right[i] *= share;
        loudest = std::max({loudest, std::abs(next.Left[i]), std::abs(next.Right[i])});
    }
    volume = nextVolume;
    next.Limit = Ceiling / loudest;

    // Both ends of the chunk keep to what its loudest sample can bear, so everything between them does.
    const float nextLimit = std::min({coming.Limit, next.Limit, limit + Recovery});
    for (int i = 0; i < ChunkSize; i++)
    {
        const float share = std::lerp(limit, nextLimit, static_cast<float>(i) / ChunkSize);
        ready.Left[i] = coming.Left[i] * share;
        ready.Right[i] = coming.Right[i] * share;
    }
    limit = nextLimit;
    coming = next;
    taken = 0;
}

void VoiceMixer::Mix(Voice& voice, Chunk& chunk)
{
    const VoiceTarget before = voice.Now;
    const float fadeBefore = voice.Fade;
    const float fade = std::clamp(voice.Fade + voice.FadeStep * ChunkSize, 0.f, 1.f);
    voice.Now = {StepTowards(before.Left, voice.Target.Left), StepTowards(before.Right, voice.Target.Right),
                 StepTowards(before.Rate, voice.Target.Rate)};
    const float loudest = std::max({before.Left, before.Right, voice.Now.Left, voice.Now.Right});
    if (loudest < Inaudible) return Advance(voice, ChunkSize);

    constexpr float scale = 1.f / 32768, share = 1.f / ChunkSize;
    float left = before.Left * fadeBefore * scale, right = before.Right * fadeBefore * scale;
    const float leftStep = (voice.Now.Left * fade * scale - left) * share;
    const float rightStep = (voice.Now.Right * fade * scale - right) * share;
    const bool hasTwoEars = voice.Clip->Channels() == 2;
    for (int done = 0; done < ChunkSize && voice.Clip;)
    {
        const int piece = static_cast<int>(voice.Position) / SoundClip::PieceLength;
        if (std::exchange(voice.Piece, piece) != piece)
            for (int channel = 0; channel < voice.Clip->Channels(); channel++)
                voice.Clip->Unpack(channel, piece, voice.Ears[channel]);
        const double inPiece = voice.Position - piece * SoundClip::PieceLength;
        const int length = std::min(SoundClip::PieceLength, voice.Clip->Count() - piece * SoundClip::PieceLength);
        const double untilEnd = std::ceil((length - inPiece) / voice.Now.Rate);
        const int end = done + static_cast<int>(std::clamp<double>(untilEnd, 1, ChunkSize - done));
        // Whole samples above, parts of them below: faster than a double.
        auto position = static_cast<std::uint64_t>(inPiece * 0x1p32);
        const auto step = static_cast<std::uint64_t>(voice.Now.Rate * 0x1p32);
        for (int i = done; i < end; i++, position += step)
        {
            const float part = static_cast<float>(static_cast<std::int32_t>(position >> 1 & 0x7FFFFFFF)) * 0x1p-31f;
            const std::size_t at = 1 + (position >> 32);
            const float sample = Interpolate(&voice.Ears[0][at], part);
            chunk.Left[i] += sample * left;
            chunk.Right[i] += (hasTwoEars ? Interpolate(&voice.Ears[1][at], part) : sample) * right;
            left += leftStep;
            right += rightStep;
        }
        Advance(voice, end - done);
        done = end;
    }
}

/// Moves on in the clip and in the fade, and ends the voice where one of them does.
void VoiceMixer::Advance(Voice& voice, int frames)
{
    voice.Position += frames * static_cast<double>(voice.Now.Rate);
    voice.Fade = std::clamp(voice.Fade + voice.FadeStep * static_cast<float>(frames), 0.f, 1.f);
    if (voice.Position >= voice.Clip->Count())
    {
        if (voice.IsLoop)
            voice.Position = std::fmod(voice.Position, voice.Clip->Count());
        else
            voice.Clip = nullptr;
    }
    if (voice.FadeStep < 0 && voice.Fade == 0) voice.Clip = nullptr;
}

void VoiceMixer::Skip(int frames)
{
    const std::scoped_lock lock(Mutex);
    volume = targetVolume;
    coming = {}; // what was mixed ahead has gone by as well
    taken = ChunkSize;
    for (Voice& voice : voices)
    {
        if (!voice.Clip) continue;
        voice.Now = voice.Target;
        Advance(voice, frames);
    }
}

} // namespace Engine
