#pragma once

#include "engine/audio/Sounds.h"
#include "engine/scene/AuthoredEvent.h"
#include "game/battle/drive/TankController.h"
#include "game/combat/entities/GameEntityScope.h"
#include "game/common/pooling/PoolableParticles.h"

namespace KV
{

/// What one hears and sees of a tank: its engine, its exhaust, its shots, and its end.
class TankEffects : public Component, public IInitializable, public ITickable, public IDisposable
{
public:
    void Construct(TankController& controller, GameEntityScope& scope);

    void Initialize() override;
    void Tick() override;
    void Dispose() override;

    /// The engine falls silent.
    void StartBurning();
    void PlayExplosion();

    /// It runs again.
    void Recover();

private:
    void StartEngineLoops();
    void StopEngine();
    void ShowDrive();
    void SetExhaust(bool smokes);
    float GetDriveTarget() const;

    std::shared_ptr<SoundEvent> driveSound;
    float driveCrossfadeStart = 0.05f, driveCrossfadeEnd = 0.5f; // of full drive: from silence to full sound
    float crossfadeSmoothTime = 0.2f;
    Vec2 drivePitchSemitones{0, 4}; // idle, full
    float audioFadeInDuration = 0.2f, audioFadeOutDuration = 0.2f;
    std::vector<Ref<ParticleSystem>> exhaustParticles;
    std::shared_ptr<PoolableParticles> explosionParticles, reviveParticles; // templates
    Ref<Transform> explosionAnchor, reviveAnchor;
    AuthoredEvent onShot; // each volley

    TankController* tankController = nullptr;
    GameEntityScope* entityScope = nullptr;
    Subscription shots;
    PlayingSound engine;
    float driveBlend = 0, driveBlendVelocity = 0;
    bool isEngineRunning = false, isBurning = false, isExploded = false;

    BOOST_DESCRIBE_CLASS(TankEffects, (Component), (), (),
                         (driveSound, driveCrossfadeStart, driveCrossfadeEnd, crossfadeSmoothTime, drivePitchSemitones,
                          audioFadeInDuration, audioFadeOutDuration, exhaustParticles, explosionParticles,
                          reviveParticles, explosionAnchor, reviveAnchor, onShot))
};

} // namespace KV
