#pragma once

#include "game/battle/VehicleFireSystem.h"
#include "game/battle/aim/PlayerAimReleaseStabilizer.h"
#include "game/battle/aim/PlayerAimState.h"
#include "game/battle/aim/VehicleAimSystem.h"
#include "game/battle/aim/processing/PlayerAimAcceleration.h"
#include "game/battle/aim/processing/PlayerAimInputProcessor.h"
#include "game/battle/input/PlayerVehicleInputController.h"

#include <functional>

namespace KV
{

enum class PlayerAimRejectionResponse
{
    KeepAim,
    RestoreTurnStartAim
};

/// Turns the player's finger into an aim and, when it lifts, into a shot. A finger that lifts before the shot is
/// prepared only aims.
class PlayerAimInputSystem : public Living, public IPostInitializable, public ITickable, public IDisposable
{
public:
    PlayerAimInputSystem(PlayerInputsProvider& inputsProvider, PlayerVehicleInputController& inputController,
                         PlayerAimAcceleration& aimAcceleration, PlayerAimInputProcessor& aimInputProcessor,
                         PlayerAimReleaseStabilizer& releaseStabilizer, const IAimingProfile& aimingProfile,
                         PlayerAimState& aimState, const VehicleAimSystem& aimSystem, VehicleFireSystem& fireSystem,
                         const ShootingConfig& shootingConfig);

    using ShotConstraint = std::function<bool(const VehicleAimSnapshot&)>;

    /// Only an aim that all constraints accept is fired. While one that restores is there, every rejected shot takes
    /// the aim back to that of the turn's beginning.
    Subscription AddShotConstraint(ShotConstraint constraint, PlayerAimRejectionResponse response);

    /// Keeps the player from aiming. What he does meanwhile is forgotten.
    CountedLock AimLock;

    void PostInitialize() override;
    void Tick() override;
    void Dispose() override;

private:
    struct ConstraintEntry
    {
        ShotConstraint Accepts;
        PlayerAimRejectionResponse Response;
    };

    void BeginInputSession();
    void ResetInputSession();
    void ResetAimInput();
    void SuppressAimInput();
    void BeginPreview();
    void FollowTouch(bool isTouching, bool isFireRequested);
    void Aim(Vec2 rawDelta, float deltaTime);
    void ApplySnapshot(const VehicleAimSnapshot& snapshot);
    float GetShotPreparationProgress() const;
    void ReleaseShot();
    void StabilizeReleaseAim();
    bool AreShotConstraintsSatisfied(const VehicleAimSnapshot& snapshot) const;
    void RejectRelease();

    PlayerInputsProvider& inputsProvider;
    PlayerVehicleInputController& inputController;
    PlayerAimAcceleration& aimAcceleration;
    PlayerAimInputProcessor& aimInputProcessor;
    PlayerAimReleaseStabilizer& releaseStabilizer;
    const IAimingProfile& aimingProfile;
    PlayerAimState& aimState;
    const VehicleAimSystem& aimSystem;
    VehicleFireSystem& fireSystem;
    const ShootingConfig& shootingConfig;

    std::vector<std::shared_ptr<ConstraintEntry>> shotConstraints;
    bool wasAimTouching = false;
    double previewStartTime = 0;     // scaled
    float previousFrameDuration = 0; // unscaled
    VehicleAimSnapshot turnStartSnapshot;
    Subscription subscriptions[3];
};

} // namespace KV
