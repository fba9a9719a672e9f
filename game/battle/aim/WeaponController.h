#pragma once

#include "engine/scene/Transform.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <string>

namespace KV
{

/// A turret that turns and a barrel on it that rises. Each stands directly below the one before:
/// yaw pivot, pitch pivot, trajectory root.
class WeaponController : public Component
{
public:
    /// Where arcs begin.
    Transform& TrajectoryRoot() const { return *trajectoryRoot; }

    /// The muzzles.
    const std::vector<Ref<Transform>>& FirePoints() const { return firePoints; }

    void Align(Vec3 worldDirection);

    /// Where the root would be if the barrel pointed there.
    Vec3 GetTrajectoryRootPosition(Vec3 worldDirection) const;

    /// Empty when all is well.
    std::string GetFault() const;

    void OnCreated() override { CacheBaseRotations(); }

private:
    struct Rotations
    {
        Quaternion Yaw, Pitch;
    };

    const Rotations& CacheBaseRotations() const;
    Rotations CalculatePivotRotations(Vec3 worldDirection) const;

    Ref<Transform> yawPivot, pitchPivot, trajectoryRoot;
    std::vector<Ref<Transform>> firePoints;
    mutable std::optional<Rotations> baseRotations; // as authored

    BOOST_DESCRIBE_CLASS(WeaponController, (Component), (), (), (yawPivot, pitchPivot, trajectoryRoot, firePoints))
};

} // namespace KV
