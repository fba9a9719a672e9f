#pragma once

#include "engine/core/Math.h"

#include <array>

namespace Engine
{

/// From where, and how, one picture looks at the world.
struct CameraView
{
    Vec3 Position;
    Quaternion Rotation;
    Matrix4 Projection;
    Matrix4 ViewProjection;
    std::array<Vec4, 6> Planes; // near, far, left, right, bottom, top; positive inside
    bool IsParallel = false;

    static CameraView From(Vec3 position, Quaternion rotation, const Matrix4& projection, bool isParallel = false);

    Vec3 Forward() const { return Rotation * Axis::Forward; }

    /// Shaders look from here until somebody else says otherwise.
    void TellShaders() const;

    /// At least partly inside; a few that only come close to a corner pass as well.
    bool Sees(const Box& box) const;
};

} // namespace Engine
