#pragma once

#include "engine/inject/Roles.h"
#include "game/combat/level/LevelConfigurator.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/combat/wind/IWindState.h"
#include "game/combat/wind/IWindTurnController.h"
#include "game/combat/wind/WindConfig.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

/// Decides whether a level has wind, draws its weather, and lets the strength step with the player's turns. Right and
/// left are the player's, as he looks from his place.
class WindSystem : public Living,
                   public IWindState,
                   public IWindTurnController,
                   public IInitializable,
                   public IDisposable
{
public:
    WindSystem(const EffectiveWindSettings& settings, const ShootingConfig& shooting,
               const RestrictionsProcessor& restrictions, const LevelConfigurator& level);

    void Initialize() override;
    void Dispose() override;

    const ReadOnly<WindSnapshot>& Current() const override { return current; }

    WindShotSnapshot CreateShotSnapshot(Vec3 aimForward, Vec3 gravity) const override;

    void OnPlayerTurnStarted() override;

private:
    float FindMaximum() const;
    Vec3 FindAxis() const;
    bool IsAvailable() const;
    const WindWeatherConfig* DrawWeather() const;
    void TakeWeather(const WindWeatherConfig& weather);
    void WarnOf(const WindWeatherConfig& weather, float supported) const;
    void StepRawStrength(float target);
    float GetGameplayStrength();
    void Publish(float strength);
    void Warn(std::string_view text) const;

    const EffectiveWindSettings& settings;
    const ShootingConfig& shooting;
    const RestrictionsProcessor& restrictions;
    const LevelConfigurator& level;

    Observable<WindSnapshot> current;
    Vec3 worldWindAxis; // the player's right
    float effectiveMaximumYawDeflection = 0;
    float referenceDeflectionDistance = 0;
    RangeValue rawStrength, strengthChange; // of the weather, within the limits
    float minimumStrengthMagnitude = 0;
    float strengthChangeProbability = 0;
    float currentRawStrength = 0;
    float lastDirectionSign = 0; // 0 until it has blown
    bool isFeatureActive = false, isWindyLevel = false, hasPlayerTurnStarted = false;
};

} // namespace KV
