/*
 * Turns the motion of a tank into the volume and pitch of its engine loop and into exhaust smoke,
 * and passes its shots on to onShot. Construct must come first, as Initialize and Tick use the
 * pointers that it stores. Burning or exploding stops the engine and makes Tick idle until Recover
 * clears both states.
 */
#include "game/battle/drive/TankEffects.h"

#include "engine/core/Clock.h"
#include "engine/scene/Transform.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/common/pooling/PoolingSystem.h"

namespace KV
{

namespace
{

void SpawnAt(const Template<PoolableParticles>& effect, const Ref<Transform>& anchor)
{
    if (effect && anchor) PoolingSystem::Pool(effect, {.Position = anchor->Position(), .Rotation = anchor->Rotation()});
}

} // namespace

void TankEffects::Construct(TankController& controller, GameEntityScope& scope)
{
    tankController = &controller;
    entityScope = &scope;
}

void TankEffects::Initialize()
{
    SetExhaust(false);
    StartEngineLoops();
    if (auto* fireSystem = entityScope->TryResolve<VehicleFireSystem>())
        shots = fireSystem->Shot.Subscribe([this] { onShot.Raise(); });
}

void TankEffects::Dispose()
{
    shots.Reset();
    StopEngine();
}

void TankEffects::StartEngineLoops()
{
    if (std::exchange(isEngineRunning, true)) return;
    engine =
        Sounds::Current().Play(driveSound.get(), GetTransform(),
                               {.Volume = driveBlend, .FadeIn = audioFadeInDuration, .FadeOut = audioFadeOutDuration});
    ShowDrive();
}

void TankEffects::StopEngine()
{
    if (std::exchange(isEngineRunning, false)) engine.Stop();
    SetExhaust(false);
}

float TankEffects::GetDriveTarget() const
{
    // Equal thresholds would divide by zero below.
    if (driveCrossfadeStart == driveCrossfadeEnd) return 0;
    const TankMotionState& motion = tankController->MotionState();
    const float throttle = std::abs(motion.EffectiveThrottle);
    // Without throttle a rolling tank counts as idle. With the default thresholds a drive of 0.275
    // gives (0.275 - 0.05) / 0.45 = 0.5.
    const float drive = throttle > 0 ? std::max(throttle, motion.NormalizedLongitudinalSpeed) : 0;
    return Clamp01((drive - driveCrossfadeStart) / (driveCrossfadeEnd - driveCrossfadeStart));
}

void TankEffects::Tick()
{
    if (isBurning || isExploded) return;
    const float target = GetDriveTarget();
    driveBlend = SmoothDamp(driveBlend, target, driveBlendVelocity, crossfadeSmoothTime,
                            static_cast<float>(Clock::Current().Delta()));
    ShowDrive();
    // Follows the target, not the smoothed blend, so the smoke ends at once while the sound still
    // fades.
    SetExhaust(target > 0);
}

void TankEffects::ShowDrive()
{
    engine.SetVolume(driveBlend);
    engine.SetSemitones(Lerp(drivePitchSemitones.x, drivePitchSemitones.y, driveBlend));
}

void TankEffects::SetExhaust(bool smokes)
{
    for (const Ref<ParticleSystem>& exhaust : exhaustParticles)
    {
        if (!exhaust) continue;
        if (smokes && !exhaust->IsPlaying()) exhaust->Play();
        // Particles that outlive the emission are cleared, too.
        if (!smokes && (exhaust->IsPlaying() || exhaust->IsAlive())) exhaust->StopAndClear();
    }
}

void TankEffects::StartBurning()
{
    if (isBurning || isExploded) return;
    isBurning = true;
    StopEngine();
}

void TankEffects::PlayExplosion()
{
    // Explodes once until Recover, also when it was burning before.
    if (std::exchange(isExploded, true)) return;
    isBurning = false;
    StopEngine();
    SpawnAt(explosionParticles, explosionAnchor);
}

void TankEffects::Recover()
{
    isBurning = isExploded = false;
    // Must precede StartEngineLoops, which takes the blend as the first volume: the engine starts
    // idle.
    driveBlend = driveBlendVelocity = 0;
    SetExhaust(false);
    StartEngineLoops();
    SpawnAt(reviveParticles, reviveAnchor ? reviveAnchor : explosionAnchor);
}

} // namespace KV
