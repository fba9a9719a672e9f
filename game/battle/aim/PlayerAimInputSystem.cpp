/*
 * Drives the player's aim tick by tick: touch and movement become snapshots for the aim state and
 * the input controller, and a fire request becomes a shot or a rejection. A session follows the
 * controller's activity; within it a touch opens a preview, movement adjusts the aim, and the
 * release is judged by preparation and constraints. The order in Tick matters, as the last
 * movement and progress must be in before that judgement. A held AimLock wipes the input instead.
 */
#include "game/battle/aim/PlayerAimInputSystem.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace KV
{

PlayerAimInputSystem::PlayerAimInputSystem(
    PlayerInputsProvider& inputsProvider, PlayerVehicleInputController& inputController,
    PlayerAimAcceleration& aimAcceleration, PlayerAimInputProcessor& aimInputProcessor,
    PlayerAimReleaseStabilizer& releaseStabilizer, const IAimingProfile& aimingProfile, PlayerAimState& aimState,
    const VehicleAimSystem& aimSystem, VehicleFireSystem& fireSystem, const ShootingConfig& shootingConfig)
    : inputsProvider(inputsProvider), inputController(inputController), aimAcceleration(aimAcceleration),
      aimInputProcessor(aimInputProcessor), releaseStabilizer(releaseStabilizer), aimingProfile(aimingProfile),
      aimState(aimState), aimSystem(aimSystem), fireSystem(fireSystem), shootingConfig(shootingConfig)
{}

void PlayerAimInputSystem::PostInitialize()
{
    aimState.Initialize(aimSystem.CreateSnapshot(aimSystem.CurrentAngles()));
    const auto follow = [this](bool isActive) { isActive ? BeginInputSession() : ResetInputSession(); };
    subscriptions[0] = inputController.IsActive().Subscribe(follow);
    follow(inputController.IsActive().Value());
    subscriptions[1] = fireSystem.ShotSequenceStarted.Subscribe([this](const ShotOperation& shot) {
        aimState.RecordShot({aimSystem.CurrentAngles(), shot.ProjectileConfig(), shot.Trajectory, shot.Wind});
    });
    // Both taking and freeing the lock wipe the input, so nothing done under it carries over.
    subscriptions[2] = AimLock.IsHeld().Subscribe([this](bool) { SuppressAimInput(); });
}

void PlayerAimInputSystem::Dispose()
{
    for (Subscription& subscription : subscriptions)
        subscription.Reset();
    shotConstraints.clear();
    ResetAimInput();
}

Subscription PlayerAimInputSystem::AddShotConstraint(ShotConstraint constraint, PlayerAimRejectionResponse response)
{
    if (!constraint)
    {
        Log::Error("Shot constraint is null and was not registered.");
        return {};
    }
    const auto entry = std::make_shared<ConstraintEntry>(std::move(constraint), response);
    shotConstraints.push_back(entry);
    // Entries are matched by pointer, so each subscription removes only its own registration.
    return Subscription([system = Ref(*this), entry] {
        if (system) std::erase(system->shotConstraints, entry);
    });
}

void PlayerAimInputSystem::BeginInputSession()
{
    // Kept for RejectRelease, which may bring the aim back here.
    turnStartSnapshot = aimSystem.CreateSnapshot(aimSystem.CurrentAngles());
    aimState.BeginTurn(turnStartSnapshot);
    inputController.SetTrajectory(turnStartSnapshot.Trajectory);
    if (AimLock.IsHeld().Value()) return SuppressAimInput();
    wasAimTouching = inputsProvider.IsAimTouching();
    if (wasAimTouching) BeginPreview();
}

void PlayerAimInputSystem::ResetInputSession()
{
    aimState.EndTurn();
    wasAimTouching = inputsProvider.IsAimTouching();
    ResetAimInput();
}

void PlayerAimInputSystem::ResetAimInput()
{
    aimAcceleration.Reset();
    aimInputProcessor.Reset();
    releaseStabilizer.Reset();
}

void PlayerAimInputSystem::SuppressAimInput()
{
    inputsProvider.ClearGameplayState();
    inputController.ConsumeFireRequest();
    aimState.CancelPreview();
    ResetAimInput();
    // A finger still reported as down after the clearing counts as already seen, so when the lock
    // ends it must lift and touch again to open a preview.
    wasAimTouching = inputsProvider.IsAimTouching();
}

void PlayerAimInputSystem::BeginPreview()
{
    previewStartTime = Clock::Current().Now();
    ResetAimInput();
    aimState.BeginPreview();
    // A sample without travel gives the stabilizer an aim to go back to from the first movement
    // on.
    releaseStabilizer.Record(Clock::Current().UnscaledNow(), aimState.Current().Value(), 0);
}

void PlayerAimInputSystem::Tick()
{
    // Yields the duration of the frame before and stores this one's: after frames of 16 ms and 33
    // ms, the second tick works with 16 ms. It precedes the returns so that idle ticks keep the
    // value fresh.
    const float deltaTime = std::exchange(previousFrameDuration, static_cast<float>(Clock::Current().UnscaledDelta()));
    if (!inputController.IsActive().Value()) return;
    if (AimLock.IsHeld().Value()) return SuppressAimInput();
    const bool isFireRequested = inputsProvider.ConsumeFireRequest();
    const bool isTouching = inputsProvider.IsAimTouching();
    // Release has disarmed the state; with no shot under way and the controller still active, the
    // player gets his aim back.
    if (!aimState.IsArmed().Value() && !fireSystem.CurrentShot()) // the shot couldn't start
        aimState.BeginTurn(aimSystem.CreateSnapshot(aimSystem.CurrentAngles()));
    if (!aimState.IsArmed().Value())
    {
        inputsProvider.ClearGameplayState();
        ResetAimInput();
        wasAimTouching = isTouching;
        return;
    }

    FollowTouch(isTouching, isFireRequested);
    const Vec2 rawDelta = inputsProvider.ConsumeAimDelta();
    if ((isTouching || isFireRequested) && aimState.IsPreviewActive().Value())
        Aim(rawDelta, deltaTime);
    else
        ResetAimInput();
    // Precedes ReleaseShot, so a shot that becomes ready in the very frame of the lift can be
    // fired.
    if (aimState.IsPreviewActive().Value()) aimState.AdvanceShotPreparation(GetShotPreparationProgress());
    if (isFireRequested) ReleaseShot();
    // A fire request ends the touch, so a finger that is down in the next tick opens a new
    // preview.
    wasAimTouching = isTouching && !isFireRequested;
}

void PlayerAimInputSystem::FollowTouch(bool isTouching, bool isFireRequested)
{
    if (isTouching && !wasAimTouching) BeginPreview();
    if (isTouching || isFireRequested || !wasAimTouching) return;
    aimState.CancelPreview(); // the finger is gone, but hasn't lifted
    ResetAimInput();
}

void PlayerAimInputSystem::Aim(Vec2 rawDelta, float deltaTime)
{
    const float multiplier = aimAcceleration.EvaluateMultiplier(rawDelta, deltaTime);
    const Vec2 step = aimInputProcessor.Process(rawDelta, deltaTime) * multiplier;
    if (step != Vec2())
    {
        const VehicleAimAngles& current = aimState.Current().Value().Angles;
        ApplySnapshot(aimSystem.CreateSnapshot(
            {aimingProfile.ApplyPitchDelta(current.Pitch, shootingConfig.PitchSensitivity * step.y,
                                           shootingConfig.PitchLimit),
             current.Yaw + shootingConfig.YawSensitivity * step.x}));
    }
    // Raw movement is recorded even where processing leaves no step, as the stabilizer judges the
    // finger's travel, not the aim's.
    if (rawDelta != Vec2())
        releaseStabilizer.Record(Clock::Current().UnscaledNow(), aimState.Current().Value(), Length(rawDelta));
}

void PlayerAimInputSystem::ApplySnapshot(const VehicleAimSnapshot& snapshot)
{
    aimState.Update(snapshot);
    inputController.SetTrajectory(snapshot.Trajectory);
}

float PlayerAimInputSystem::GetShotPreparationProgress() const
{
    const float duration = shootingConfig.ShotPreparationDuration;
    // With a duration of 0.5 s, 0.2 s of preview give 0.4; a duration of zero or less is ready at
    // once.
    return duration > 0 ? Clamp01(static_cast<float>(Clock::Current().Now() - previewStartTime) / duration) : 1;
}

void PlayerAimInputSystem::ReleaseShot()
{
    bool isAccepted = aimState.IsPreviewActive().Value() && aimState.ShotPreparationProgress().Value() >= 1;
    if (isAccepted)
    {
        // Comes first so that the constraints judge the aim that will be fired.
        StabilizeReleaseAim();
        isAccepted = AreShotConstraintsSatisfied(aimState.Current().Value());
    }
    if (isAccepted)
    {
        aimState.Release();
        inputController.RequestFire();
    }
    else
        RejectRelease();
    ResetAimInput();
}

void PlayerAimInputSystem::StabilizeReleaseAim()
{
    if (const auto steady = releaseStabilizer.GetReleaseSnapshot(Clock::Current().UnscaledNow()))
        ApplySnapshot(*steady);
}

bool PlayerAimInputSystem::AreShotConstraintsSatisfied(const VehicleAimSnapshot& snapshot) const
{
    // Works on a copy, so a constraint may add or remove constraints while it is asked. An empty
    // list accepts every aim.
    return std::ranges::all_of(std::vector(shotConstraints),
                               [&](const auto& constraint) { return constraint->Accepts(snapshot); });
}

void PlayerAimInputSystem::RejectRelease()
{
    const bool wasPreviewActive = aimState.IsPreviewActive().Value();
    // Ends the preview before the aim is put back, so listeners that follow only previews ignore
    // the jump. The flag is read beforehand because this clears it.
    aimState.CancelPreview();
    const bool restores = std::ranges::any_of(shotConstraints, [](const auto& constraint) {
        return constraint->Response == PlayerAimRejectionResponse::RestoreTurnStartAim;
    });
    if (wasPreviewActive && restores) ApplySnapshot(turnStartSnapshot);
}

} // namespace KV
