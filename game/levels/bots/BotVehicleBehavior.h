#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/IOpponentControllers.h"
#include "game/battle/VehicleFireSystem.h"
#include "game/levels/bots/BotAimStrokeDriver.h"
#include "game/levels/bots/BotDifficultyConfig.h"
#include "game/levels/bots/BotProjectileActionDriver.h"
#include "game/levels/bots/BotVehicleMovement.h"

namespace KV
{

/// How an opponent plays with its vehicle, all with the controls that a player has: it finds a place, looks, aims
/// beside its target by as much as its difficulty says, and fires. While a shot flies towards it, it may drive out of
/// the way. Every wait ends with the token, and then the turn is over.
class BotVehicleBehavior : public Living, public IOpponentEvasionController, public IDisposable
{
public:
    BotVehicleBehavior(BotVehicleInputController& inputController, const VehicleAimSystem& aimSystem,
                       VehicleFireSystem& fireSystem, const WeaponController& weaponController,
                       const TankController& tankController, const BotDifficultyConfig& difficulty,
                       BotVehicleMovement& movement, const BotMovementConfig& movementConfig,
                       const BotAimStrokeDriver& aimDriver, BotProjectileActionDriver& projectileActionDriver);

    /// The shot that it has fired, or none.
    Task<std::optional<ShotOperation>> ExecuteTurnAsync(Ref<GameEntityScope> target, Token token);

    Task<> ExecuteEvasionAsync(Token token) override;

    /// As on a map.
    float GetTargetDistance(const GameEntityScope& target) const;

    void Dispose() override { shots.Reset(); }

private:
    struct Aim
    {
        VehicleAimAngles Angles;
        float Miss = std::numeric_limits<float>::max(); // metres from its end at which something stops the flight
    };

    Task<> FindPlaceAsync(Token token);
    Task<> LearnAsync(ShotOperation shot, Ref<GameEntityScope> target);
    Task<bool> AimAsync(VehicleAimAngles target, Token token);
    Task<bool> TurnToAsync(VehicleAimAngles target, Token token);
    Task<bool> WaitForLandingAsync(Token token);
    Task<std::optional<ShotOperation>> FireAsync(Token token);

    /// `offset` lies along and across the way to the target. From near, less of it counts.
    Aim FindAim(const GameEntityScope& target, Vec2 offset, float windCorrection) const;
    Aim Examine(const VehicleAimTargetSolution& solution, Vec3 end, const GameEntityScope& target) const;

    /// Whether something lies above the muzzle.
    bool IsCovered() const;
    void SetAim(const VehicleAimAngles& angles);
    std::string_view GetReasonForSilence() const;

    BotVehicleInputController& inputController;
    const VehicleAimSystem& aimSystem;
    VehicleFireSystem& fireSystem;
    const WeaponController& weaponController;
    const TankController& tankController;
    const BotDifficultyConfig& difficulty;
    BotVehicleMovement& movement;
    const BotMovementConfig& movementConfig;
    const BotAimStrokeDriver& aimDriver;
    BotProjectileActionDriver& projectileActionDriver;
    std::shared_ptr<BotAimStyleConfig> aimStyle;         // of the whole battle; empty: it turns evenly
    std::shared_ptr<BotDrivingStyleConfig> drivingStyle; // the same; empty: it drives in one go
    VehicleAimAngles currentAngles;                      // as last commanded
    int shotCount = 0;
    Vec3 firingPlace;    // from which it has fired last
    int futileShots = 0; // from there, since the last one that harmed its target
    Subscription shots;
};

} // namespace KV
