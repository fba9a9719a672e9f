#pragma once

#include "engine/audio/Sounds.h"
#include "engine/core/AnimationCurve.h"
#include "engine/inject/Roles.h"
#include "engine/render/particles/ParticleSystem.h"
#include "game/common/RangeValue.h"

namespace KV
{

class GameCamera;
class IWindState;
class WindSnapshot;

/// Wind that one sees and hears: it carries its particles along with the camera, and turns to where the wind blows.
/// Each range goes from a calm to the strongest wind of the level. It sleeps and wakes with its level.
class WindEffectController : public Component, public ITickable
{
public:
    void Construct(const IWindState& wind, const GameCamera& camera);

    void Tick() override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// What was authored, for the strongest wind.
    struct Particles
    {
        Ref<ParticleSystem> System;
        ParticleValue Speed, Rate;
    };

    void Follow(const WindSnapshot& wind);
    void Play();
    void Stop();
    void ApplyStrength();

    std::vector<Ref<ParticleSystem>> particleSystems;
    std::shared_ptr<SoundEvent> windSound;
    RangeValue emissionRateMultiplier{0, 1}, particleSpeedMultiplier{0, 1};
    RangeValue soundVolumeRatio{0, 1}, soundPitchSemitones{0, 4};
    AnimationCurve strengthResponse = AnimationCurve::Straight({{0, 0}, {1, 1}});
    float distance = 14;                                           // metres in front of the camera
    float transitionSmoothTime = 0.5f;                             // seconds
    float soundFadeInDuration = 0.2f, soundFadeOutDuration = 0.2f; // seconds

    const IWindState* windState = nullptr;
    const GameCamera* gameCamera = nullptr;
    Subscription changes;
    std::vector<Particles> authored;
    PlayingSound sound;
    float magnitude = 0, targetMagnitude = 0, magnitudeVelocity = 0; // of the strongest wind, from 0 to 1
    bool isRunning = false;

    BOOST_DESCRIBE_CLASS(WindEffectController, (Component), (), (),
                         (particleSystems, windSound, emissionRateMultiplier, particleSpeedMultiplier, soundVolumeRatio,
                          soundPitchSemitones, strengthResponse, distance, transitionSmoothTime, soundFadeInDuration,
                          soundFadeOutDuration))
};

} // namespace KV
