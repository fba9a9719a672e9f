/*
 * Points a weapon along a world direction by turning a yaw pivot and, below it, a pitch pivot.
 * CalculatePivotRotations holds the maths for both uses: Align writes its result to the pivots,
 * while GetTrajectoryRootPosition works out where the trajectory root would land and leaves them
 * as they are. Both build on the rest rotations cached at first use.
 */
#include "game/battle/aim/WeaponController.h"

#include <cmath>

namespace KV
{

std::string WeaponController::GetFault() const
{
    // Checked first, since the lines below dereference the pivots and the root. The direct parents
    // matter because GetTrajectoryRootPosition chains just these local transforms and would miss
    // one in between.
    if (!yawPivot || !pitchPivot || !trajectoryRoot || firePoints.empty())
        return "a weapon needs its two pivots, a trajectory root and a fire point";
    if (pitchPivot->Parent() != yawPivot.Get()) return "the pitch pivot must be a child of the yaw pivot";
    if (trajectoryRoot->Parent() != pitchPivot.Get()) return "the trajectory root must be a child of the pitch pivot";
    return "";
}

const WeaponController::Rotations& WeaponController::CacheBaseRotations() const
{
    // Must be read before Align first writes, or earlier turns would be taken for part of the rest
    // pose.
    if (!baseRotations) baseRotations = {yawPivot->LocalRotation(), pitchPivot->LocalRotation()};
    return *baseRotations;
}

WeaponController::Rotations WeaponController::CalculatePivotRotations(Vec3 worldDirection) const
{
    const Rotations& base = CacheBaseRotations();
    const Transform* carrier = yawPivot->Parent();
    const Quaternion frame = carrier ? carrier->Rotation() : Quaternion();

    const Vec3 fromYaw = Inverse(frame * base.Yaw) * worldDirection;
    // Measured from the rest pose: a local direction of (1, 0, 1) gives 45 degrees to the right.
    const Quaternion yaw = base.Yaw * AngleAxis(ToDegrees(std::atan2(fromYaw.x, fromYaw.z)), Axis::Up);
    // Pitch is measured after the yaw is applied, when the direction lies ahead of the pivot. The
    // angle is negated since a positive turn about the right axis dips the barrel.
    const Vec3 fromPitch = Inverse(frame * yaw * base.Pitch) * worldDirection;
    return {yaw, base.Pitch * AngleAxis(-ToDegrees(std::atan2(fromPitch.y, fromPitch.z)), Axis::Right)};
}

void WeaponController::Align(Vec3 worldDirection)
{
    // Each write renews the colliders below, so what stands still isn't written.
    const Rotations rotations = CalculatePivotRotations(worldDirection);
    if (yawPivot->LocalRotation() != rotations.Yaw) yawPivot->SetLocalRotation(rotations.Yaw);
    if (pitchPivot->LocalRotation() != rotations.Pitch) pitchPivot->SetLocalRotation(rotations.Pitch);
}

Vec3 WeaponController::GetTrajectoryRootPosition(Vec3 worldDirection) const
{
    const Rotations rotations = CalculatePivotRotations(worldDirection);
    const auto place = [](const Transform& pivot, Quaternion rotation, Vec3 point) {
        return pivot.LocalPosition() + rotation * (pivot.LocalScale() * point);
    };
    // From the inside out: the root's place goes through the pitch pivot, then through the yaw
    // pivot, as in the hierarchy.
    const Vec3 point =
        place(*yawPivot, rotations.Yaw, place(*pitchPivot, rotations.Pitch, trajectoryRoot->LocalPosition()));
    const Transform* carrier = yawPivot->Parent();
    // Without a parent, the yaw pivot's local space is the world.
    return carrier ? carrier->ToWorldPoint(point) : point;
}

} // namespace KV
