/*
 * Turns the player's aim into the readings of one ruler, for pitch or yaw. The angles of the last
 * shot and of the reference are mapped straight from their sources, while the current angle is
 * copied by ShowCurrent, so that it can stand still when no weapon is armed. Each path through
 * ShowCurrent ends in CheckReference, which also runs when the reference changes.
 */
#include "game/hud/battle/AimAnglesViewModel.h"

namespace KV
{

namespace
{

int WholeDegrees(float angle)
{
    // A half goes to the even neighbour: 2.5 gives 2 and 3.5 gives 4.
    return ToInt32(RoundHalfEven(angle));
}

/// What `make` gives for the angle of each aim that the source shows.
template <class Aim, class Make>
auto FollowAngle(const ReadOnly<Aim>& source, AimAnglesViewModel::Axis axis, Make make)
{
    return Map(source, [axis, make](const Aim& aim) {
        return make(axis == AimAnglesViewModel::Axis::Pitch ? aim.Angles.Pitch : aim.Angles.Yaw);
    });
}

} // namespace

// The subscriptions are the last member, so all that their handlers read is built before them.
AimAnglesViewModel::AimAnglesViewModel(const PlayerAimState& aim, Axis axis, RangeValue ruler)
    : PreviousAngle(FollowAngle(aim.LastShot(), axis, WholeDegrees)),
      ReferenceAngle(FollowAngle(aim.ReferenceAim(), axis, WholeDegrees)),
      PreviousAngleNormalized(
          FollowAngle(aim.LastShot(), axis, [ruler](float angle) { return ruler.InverseLerp(angle); })),
      ReferenceAngleNormalized(
          FollowAngle(aim.ReferenceAim(), axis, [ruler](float angle) { return ruler.InverseLerp(angle); })),
      current(aim.Current()), reference(aim.ReferenceAim()), isArmed(aim.IsArmed()), isAiming(aim.IsPreviewActive()),
      axis(axis), ruler(ruler),
      subscriptions{current.Subscribe([this] {
                        // Unarmed changes are passed over, which leaves the last angle standing
                        // after a shot.
                        if (isArmed.Value()) ShowCurrent();
                    }),
                    isAiming.Subscribe([this](bool isActive) {
                        // Catches up with an aim that moved while it was being ignored.
                        if (isActive) ShowCurrent();
                    }),
                    reference.Subscribe([this] { CheckReference(); }, [this] { CheckReference(); }),
                    PreviousAngle.Subscribe([this] { HasPreviousAngle.Set(true); })}
{
    HasPreviousAngle.Set(PreviousAngle.HasValue());
    ShowCurrent();
}

void AimAnglesViewModel::ShowCurrent()
{
    if (!current.HasValue()) return CheckReference();
    const float angle = AngleOf(current.Value().Angles);
    CurrentAngle.Set(WholeDegrees(angle));
    CurrentAngleNormalized.Set(ruler.InverseLerp(angle));
    CheckReference();
}

void AimAnglesViewModel::CheckReference()
{
    const VehicleAimAngles angles = current.Value().Angles;
    const PlayerAimReference& wanted = reference.Value();
    const bool isNear =
        axis == Axis::Pitch ? wanted.IsPitchWithinRange(angles.Pitch) : wanted.IsYawWithinRange(angles.Yaw);
    HasReferenceAngle.Set(reference.HasValue());
    // Stays false until both an aim and a reference exist, however near the angles are.
    IsWithinReferenceRange.Set(reference.HasValue() && current.HasValue() && isNear);
}

} // namespace KV
