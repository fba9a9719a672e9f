#pragma once

#include "engine/core/Math.h"

#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>

namespace Engine
{

struct Lens
{
    float FieldOfView = 60; // vertical degrees
    float NearClip = 0.3f, FarClip = 1000;

    bool operator==(const Lens&) const = default;
    BOOST_DESCRIBE_CLASS(Lens, (), (FieldOfView, NearClip, FarClip), (), ())
};

/// What a camera sees at one moment.
struct CameraState
{
    Vec3 Position;
    Quaternion Rotation;
    Engine::Lens Lens;
    float Aspect = 1; // width by height of the picture; changing it has no effect

    /// Where the target is to be seen, as a share of the picture from the bottom left. It counts until the camera aims.
    Vec2 ScreenPlace{0.5f, 0.5f};
};

/// Part of the way from one view to the other, without leaning on the way: the horizon stays level if it is at both
/// ends.
Quaternion TurnUpright(Quaternion from, Quaternion to, float share);

/// The steps in which a virtual camera finds its state.
enum class CameraStage
{
    Body,  // where it stands
    Aim,   // where it looks
    Noise, // how it shakes
    Final
};
BOOST_DESCRIBE_ENUM(CameraStage, Body, Aim, Noise, Final)

} // namespace Engine
