/*
 * Shows the level's wind as particles and sound. While enabled it listens to the wind state;
 * Follow sets a target strength and direction, and Tick eases the shown strength towards it, keeps
 * the effect before the camera and scales particles and sound. Construct must come before
 * OnEnabled, which reads the wind state at once.
 */
#include "game/combat/wind/WindEffectController.h"

#include "engine/core/Clock.h"
#include "engine/scene/Transform.h"
#include "game/combat/wind/IWindState.h"
#include "game/core/scenes/GameCamera.h"

namespace KV
{

namespace
{

constexpr float StillMagnitude = 0.001f;

float PointOf(const RangeValue& range, float part)
{
    return LerpUnclamped(range.Min(), range.Max(), part);
}

} // namespace

void WindEffectController::Construct(const IWindState& wind, const GameCamera& camera)
{
    windState = &wind;
    gameCamera = &camera;
}

void WindEffectController::OnCreated()
{
    // The authored values are kept because ApplyStrength overwrites those of the systems. Scaling
    // the current values instead would compound from frame to frame.
    for (const Ref<ParticleSystem>& system : particleSystems)
        if (system) authored.push_back({system, system->StartSpeed, system->RateOverTime});
}

void WindEffectController::OnEnabled()
{
    changes = windState->Current().Subscribe([this](const WindSnapshot& wind) { Follow(wind); });
    // Takes up the wind that already blows, which may have changed while this was disabled.
    Follow(windState->Current().Value());
}

void WindEffectController::OnDisabled()
{
    changes.Reset();
    Stop();
}

/// A wind that has gone fades out in the direction that it had.
void WindEffectController::Follow(const WindSnapshot& wind)
{
    targetMagnitude = wind.IsBlowing() ? wind.NormalizedMagnitude() : 0;
    if (!wind.IsBlowing()) return;
    GetTransform().SetRotation(LookRotation(wind.WorldDirection));
    Play();
}

void WindEffectController::Tick()
{
    if (!isRunning) return;
    const auto passed = static_cast<float>(Clock::Current().Delta());
    magnitude = Clamp01(SmoothDamp(magnitude, targetMagnitude, magnitudeVelocity, transitionSmoothTime, passed));
    // Smoothing only creeps towards 0, so a small remainder counts as still; otherwise the effect
    // might run on unseen.
    if (targetMagnitude == 0 && magnitude <= StillMagnitude) return Stop();
    const Transform& camera = gameCamera->GetTransform();
    GetTransform().SetPosition(camera.Position() + camera.Forward() * distance);
    ApplyStrength();
}

void WindEffectController::ApplyStrength()
{
    // With the straight curve, a magnitude of 0.5 gives half of each range: 2 semitones out of 0
    // to 4.
    const float response = Clamp01(strengthResponse.Evaluate(magnitude));
    for (const auto& [system, speed, rate] : authored)
    {
        if (!system) continue;
        system->StartSpeed = speed.Scaled(PointOf(particleSpeedMultiplier, response));
        system->RateOverTime = rate.Scaled(PointOf(emissionRateMultiplier, response));
    }
    sound.SetVolume(PointOf(soundVolumeRatio, response));
    sound.SetSemitones(PointOf(soundPitchSemitones, response));
}

void WindEffectController::Play()
{
    // Each change of a blowing wind comes through here, but only the first starts the sound and
    // particles.
    if (std::exchange(isRunning, true)) return;
    sound = Sounds::Current().Play(
        windSound.get(), GetTransform(),
        {.Volume = 0, .FadeIn = soundFadeInDuration, .FadeOut = soundFadeOutDuration, .Flat = true});
    // The magnitude is still 0 after a stop, so this sets the calm values before the first
    // particles appear.
    ApplyStrength();
    for (const Particles& particles : authored)
        if (particles.System) particles.System->Play();
}

void WindEffectController::Stop()
{
    isRunning = false;
    // The next wind must rise from calm, without the speed left over from this one.
    magnitude = magnitudeVelocity = 0;
    sound.Stop();
    for (const Particles& particles : authored)
        if (particles.System) particles.System->StopAndClear();
}

} // namespace KV
