#pragma once

#include "engine/inject/Roles.h"
#include "game/battle/VehicleSpawnPose.h"
#include "game/battle/aim/IAimingProfile.h"
#include "game/battle/aim/VehicleAim.h"
#include "game/battle/aim/WeaponController.h"
#include "game/battle/input/IVehicleInputController.h"
#include "game/combat/entities/EntityHealth.h"
#include "game/combat/entities/EntityIdentityData.h"
#include "game/combat/shots/Armament.h"
#include "game/combat/shots/ShootingConfig.h"
#include "game/combat/wind/IWindState.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

/// Points a vehicle's weapon where its controller wants to shoot, and says what a shot would fly from there. The barrel
/// keeps its direction in the world while the hull rocks below it.
class VehicleAimSystem : public Living, public IInitializable, public ILateTickable
{
public:
    VehicleAimSystem(IVehicleInputController& inputController, const EntityIdentityData& identityData,
                     const EntityHealth& entityHealth, WeaponController& weaponController,
                     const VehicleSpawnPose& spawnPose, const ShootingConfig& shootingConfig, const Armament& armament,
                     const IAimingProfile& aimingProfile, const IWindState& windState,
                     const RestrictionsProcessor& restrictionsProcessor);

    void Initialize() override;

    /// After the body was placed for this frame, and before the fire system fires.
    void LateTick() override;

    const VehicleAimAngles& CurrentAngles() const { return currentAngles; }

    /// Only while somebody aims: what a fire request would launch now.
    const std::optional<VehicleAimSolution>& CurrentSolution() const { return currentSolution; }

    /// Aims without a controller.
    void ApplyPassiveAim(const VehicleAimAngles& angles);

    /// Within the limits.
    VehicleAimSnapshot CreateSnapshot(const VehicleAimAngles& angles) const;
    VehicleAimAngles CreateAngles(Vec3 worldDirection) const;
    VehicleAimAngles ClampAngles(const VehicleAimAngles& angles) const;
    bool IsWithinLimits(const VehicleAimAngles& angles) const;

    /// The solution if the weapon were aimed like that. None without a projectile.
    std::optional<VehicleAimSolution> CreateSolution(const VehicleAimAngles& angles) const;

    /// The same flight from where the muzzle would be for it now.
    BallisticTrajectory CreateTrajectoryAtCurrentOrigin(const BallisticTrajectory& trajectory) const;

    /// `windCorrection` says how much of the wind is aimed off, from 0 to 1. Costs many arcs: not for each frame.
    VehicleAimTargetSolution SolveTarget(Vec3 target, float windCorrection, AimArc arc = AimArc::Low) const;

private:
    /// Against what angles are measured.
    struct Frame
    {
        Vec3 Up, Forward;
    };

    Frame GetFrame() const;
    bool IsYawAimingAvailable() const;
    Vec3 CreateDirection(const VehicleAimAngles& angles) const;
    std::optional<VehicleAimSolution> CreateSolution(const TrajectoryIntent& trajectory, Vec3 origin) const;
    VehicleAimAngles CreateWindCorrectedAngles(Vec3 targetVelocity, Vec3 way, const WindShotSnapshot& wind,
                                               float windCorrection) const;

    IVehicleInputController& inputController;
    const EntityIdentityData& identityData;
    const EntityHealth& entityHealth;
    WeaponController& weaponController;
    const VehicleSpawnPose spawnPose;
    const ShootingConfig& shootingConfig;
    const Armament& armament;
    const IAimingProfile& aimingProfile;
    const IWindState& windState;
    const RestrictionsProcessor& restrictionsProcessor;

    TrajectoryIntent lastDesiredTrajectory;
    VehicleAimAngles currentAngles;
    std::optional<VehicleAimSolution> currentSolution;
};

} // namespace KV
