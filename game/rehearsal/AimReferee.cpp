/*
 * Judges the player's aiming once a frame and at each shot by finger. aimingSince tells since when
 * a finger that may aim has been down, and a change of turn, lock or focus clears it. LookAround
 * compares the aim with the frame before, and CheckShot measures the preparation from aimingSince.
 */
#include "game/rehearsal/AimReferee.h"

#include "engine/core/Clock.h"
#include "engine/host/Application.h"
#include "engine/scene/Transform.h"
#include "game/battle/aim/PlayerAimInputSystem.h"

#include <fmt/format.h>

namespace KV
{

AimReferee::AimReferee(Rehearsal& rehearsal, Require require)
    : rehearsal(rehearsal), require(std::move(require)),
      made(rehearsal.BattleMade.Subscribe([this] { FollowPlayer(); }))
{}

void AimReferee::FollowPlayer()
{
    subscriptions.clear();
    const GameEntityScope& player = *rehearsal.Roster().Player();
    // Clears the time at both ends of a lock or a loss of focus. A finger held throughout has to
    // be lifted and put down again before it counts.
    const auto interrupt = [this](bool) { aimingSince.reset(); };
    subscriptions.push_back(
        player.Resolve<IVehicleInputController>().IsActive().Subscribe([this](bool) { FollowTurn(); }));
    subscriptions.push_back(player.Resolve<PlayerAimInputSystem>().AimLock.IsHeld().Subscribe(interrupt));
    subscriptions.push_back(Application::Current().FocusChanged.Subscribe(interrupt));
    subscriptions.push_back(
        rehearsal.FingerFired.Subscribe([this](const VehicleAimAngles& angles) { CheckShot(angles); }));
    // Without this the first frame would be compared with angles from before this battle.
    lastAngles = player.Resolve<PlayerAimState>().Current().Value().Angles;
}

bool AimReferee::MayAim() const
{
    const GameEntityScope& player = *rehearsal.Roster().Player();
    return player.Resolve<IVehicleInputController>().IsActive().Value() &&
           !player.Resolve<PlayerAimInputSystem>().AimLock.IsHeld().Value();
}

/// When a turn begins, a finger that is down already aims at once.
void AimReferee::FollowTurn()
{
    // Excuses a jump of the aim until the next LookAround takes the mark down.
    hasTurnChanged = true;
    aimingSince.reset();
    if (MayAim() && rehearsal.Level().Get<PlayerInputsProvider>().IsAimTouching()) aimingSince = Clock::Current().Now();
}

void AimReferee::LookAround()
{
    const Ref<VehicleScope>& player = rehearsal.Roster().Player();
    if (!player) return;
    const bool isTouching = rehearsal.Level().Get<PlayerInputsProvider>().IsAimTouching();
    if (!isTouching) aimingSince.reset();
    if (isTouching && !wasTouching && MayAim()) aimingSince = Clock::Current().Now();

    const auto& state = player->Resolve<PlayerAimState>();
    require(!state.IsPreviewActive().Value() || MayAim(), "the player sees an arc that he can't aim");
    const VehicleAimAngles& angles = state.Current().Value().Angles;
    // wasAiming covers the frame in which the finger is lifted, whose last movement still counts.
    require(angles == lastAngles || aimingSince || wasAiming || hasTurnChanged, "the aim moved without a finger");
    CheckLimits();

    // Stored after the checks, for the next frame and for a shot that comes before it.
    lastAngles = angles;
    wasTouching = isTouching;
    wasAiming = aimingSince.has_value();
    hasTurnChanged = false;
}

void AimReferee::CheckShot(const VehicleAimAngles& angles) const
{
    const auto& settings = rehearsal.Level().Get<ShootingConfig>();
    // Without an aiming finger the time is 0. For a preparation of 0.5 s, 0.49995 passes and 0.49
    // doesn't.
    const double time = aimingSince ? Clock::Current().Now() - *aimingSince : 0;
    require(time >= settings.ShotPreparationDuration - 1e-4, fmt::format("a shot was prepared for {:.2f} s", time));
    require(!rehearsal.RefusesShots(), "a shot was fired that was refused");
    require(angles == lastAngles || wasAiming, "a shot went where nobody had aimed");
}

/// Where the barrel really points, whatever the numbers say.
void AimReferee::CheckLimits() const
{
    constexpr float Tolerance = 0.05f;
    const GameEntityScope& player = *rehearsal.Roster().Player();
    if (!IsAlive(rehearsal.Roster().Player())) return; // its turret may fly
    const auto& settings = rehearsal.Level().Get<ShootingConfig>();
    const VehicleAimAngles barrel = player.Resolve<VehicleAimSystem>().CreateAngles(
        player.Resolve<WeaponController>().TrajectoryRoot().Rotation() * Axis::Forward);
    // Clamp leaves an angle within the limit unchanged, so the difference is 0. With a limit that
    // ends at 30, 30.04 still passes and 30.1 doesn't.
    const auto isWithin = [](const auto& limit, float angle) {
        return std::abs(limit.Clamp(angle) - angle) < Tolerance;
    };
    require(isWithin(settings.PitchLimit, barrel.Pitch) && isWithin(settings.YawLimit, barrel.Yaw),
            fmt::format("the barrel points at pitch {}, yaw {}", barrel.Pitch, barrel.Yaw));
}

} // namespace KV
