/*
 * Works out a virtual camera's view once a frame, in fixed stages: place, aim, shake, with the
 * extensions asked after each and once more at the end. Place and Aim also write their result to
 * the object's transform, from which the next frame starts, and that is how damping goes on over
 * time. The shake only changes the returned state, so it doesn't pile up.
 */
#include "engine/render/camera/VirtualCamera.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/render/camera/CameraExtension.h"
#include "engine/render/camera/VirtualCameras.h"
#include "engine/scene/SceneObject.h"

#include <cmath>

namespace Engine
{

namespace
{

Quaternion TurnOf(const Transform& followed, CameraAxes axes)
{
    switch (axes)
    {
    case CameraAxes::World:
        break;
    case CameraAxes::Yaw:
        // Tilting the followed object's up axis back to the world's takes out its lean and leaves
        // its heading.
        return FromToRotation(followed.Up(), Axis::Up) * followed.Rotation();
    case CameraAxes::Rotation:
        return followed.Rotation();
    }
    return {};
}

/// The upright rotation that shows what lies in `direction` along `ray`, which is a direction as the camera sees it.
Quaternion LookAlong(Vec3 direction, Vec3 ray)
{
    // With equal lengths the heights can be compared: pitch is chosen so that the turned ray rises
    // as much as the direction, then yaw brings both to the same heading.
    direction = direction * (Length(ray) / Length(direction));
    const float reach = std::hypot(ray.y, ray.z);
    // The clamp is for directions steeper than this ray can reach by pitching alone.
    const float pitch = std::asin(std::clamp(direction.y / reach, -1.f, 1.f)) - std::atan2(ray.y, ray.z);
    const float ahead = ray.z * std::cos(pitch) - ray.y * std::sin(pitch);
    const float yaw = std::atan2(direction.x, direction.z) - std::atan2(ray.x, ahead);
    return AngleAxis(ToDegrees(yaw), Axis::Up) * AngleAxis(ToDegrees(-pitch), Axis::Right);
}

} // namespace

float VirtualCamera::DampedShare(float damping, float seconds)
{
    // Independent of the frame rate: with a damping of 0.5, a step of 0.25 seconds makes 90 % of
    // the way, and two of them leave 0.1 * 0.1, which is 1 %.
    return damping > 0 ? 1 - std::pow(0.01f, seconds / damping) : 1;
}

VirtualCamera::VirtualCamera()
{
    Random random(static_cast<std::uint64_t>(InstanceId()));
    for (int axis = 0; axis < 3; axis++)
        noiseOffsets[axis] = random.Range(0.f, 1000.f);
}

void VirtualCamera::OnEnabled()
{
    VirtualCameras::Current().Add(*this);
}

void VirtualCamera::OnDisabled()
{
    VirtualCameras::Current().Remove(*this);
}

const CameraState& VirtualCamera::Advance(float aspect)
{
    const Clock& clock = Clock::Current();
    // A second call in the same frame gets the same view, so damping doesn't advance twice.
    if (lastFrame == clock.Frame()) return state;
    const bool wasShown = lastFrame == clock.Frame() - 1;
    lastFrame = clock.Frame();
    const float seconds = wasShown ? static_cast<float>(clock.Delta()) : 0;

    state = {GetTransform().Position(), GetTransform().Rotation(), Lens, aspect, ScreenPlace};
    Object().GetAll<CameraExtension>(extensions);
    Place(wasShown ? DampedShare(PlaceDamping, seconds) : 1);
    AskExtensions(CameraStage::Body, seconds);
    Aim(wasShown ? DampedShare(AimDamping, seconds) : 1);
    AskExtensions(CameraStage::Aim, seconds);
    Shake();
    AskExtensions(CameraStage::Noise, seconds);
    AskExtensions(CameraStage::Final, seconds);
    return state;
}

void VirtualCamera::Place(float share)
{
    const Transform* followed = Follow.Get();
    if (!followed) return;
    const Vec3 goal = followed->Position() + TurnOf(*followed, Axes) * Offset;
    if (!IsFinite(goal)) return; // damping would never forget it
    state.Position = Lerp(state.Position, goal, share);
    GetTransform().SetPosition(state.Position);
}

void VirtualCamera::Aim(float share)
{
    const Transform* seen = LookAt.Get();
    if (!seen) return;
    const Vec3 direction = seen->Position() - state.Position;
    // Closer than 0.0001 units there is no usable direction, and the rotation stays as it is.
    if (SquaredLength(direction) < 1e-8f || !IsFinite(direction)) return;
    const float up = std::tan(ToRadians(std::clamp(state.Lens.FieldOfView, 1.f, 179.f)) / 2);
    // From 0..1 to -1..1 across the picture. A place of 0.75 becomes 0.5, halfway from the middle
    // to the edge.
    const Vec2 place = state.ScreenPlace * 2.f - Vec2(1);
    const Quaternion goal = LookAlong(direction, {place.x * up * state.Aspect, place.y * up, 1});
    state.Rotation = TurnUpright(state.Rotation, goal, share);
    GetTransform().SetRotation(state.Rotation);
}

void VirtualCamera::Shake()
{
    if (!Noise || NoiseStrength == 0) return;
    const auto time = static_cast<float>(Clock::Current().Now());
    const auto sample = [&](const std::vector<NoiseChannel>& channels) {
        return NoiseProfile::Sample(channels, time, noiseOffsets) * NoiseStrength;
    };
    // Moved along the camera's own axes, before the orientation noise turns them.
    state.Position += state.Rotation * sample(Noise->PositionNoise);
    state.Rotation = state.Rotation * FromEuler(sample(Noise->OrientationNoise));
}

/// Also those that sleep with the camera: its view may still be on the screen.
void VirtualCamera::AskExtensions(CameraStage stage, float seconds)
{
    for (CameraExtension* extension : extensions)
        if (extension->IsEnabled()) extension->Adjust(*this, state, stage, seconds);
}

} // namespace Engine
