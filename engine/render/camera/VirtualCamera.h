#pragma once

#include "engine/core/Ref.h"
#include "engine/render/camera/CameraState.h"
#include "engine/render/camera/NoiseProfile.h"
#include "engine/scene/Transform.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Engine
{

class CameraExtension;

/// The axes in which a camera keeps its distance.
enum class CameraAxes
{
    World,
    Yaw,     // turns with the followed object, but stays upright, also while that one rears up or rolls over
    Rotation // turns and leans with it
};
BOOST_DESCRIBE_ENUM(CameraAxes, World, Yaw, Rotation)

/// Describes a view. A CameraBrain shows the enabled one of highest priority, and of those the one that was enabled
/// last. Without a target it stands and looks as its own object does, which also holds once a target is destroyed.
///
/// One that wasn't shown in the last frame is in its place at once; only then does damping begin.
class VirtualCamera : public Component
{
public:
    VirtualCamera();

    Ref<Transform> Follow, LookAt;
    Engine::Lens Lens;
    int Priority = 10;

    Vec3 Offset{0, 5, -10}; // from the followed object
    CameraAxes Axes = CameraAxes::World;

    /// Where LookAt is seen, as a share of the picture from the bottom left.
    Vec2 ScreenPlace{0.5f, 0.5f};

    /// About so many seconds until it has come to its place, and looks where it should.
    float PlaceDamping = 0.5f, AimDamping = 0.3f;

    /// How much of the way is made in `seconds`, when 99 % of it take `damping` seconds.
    static float DampedShare(float damping, float seconds);

    std::shared_ptr<NoiseProfile> Noise;
    float NoiseStrength = 1;

    /// To be in its place at once again: what it follows has jumped.
    void Jump() { lastFrame = -1; }

    /// For brains: the view in this frame.
    const CameraState& Advance(float aspect);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Place(float share);
    void Aim(float share);
    void Shake();
    void AskExtensions(CameraStage stage, float seconds);

    CameraState state;
    Vec3 noiseOffsets;
    std::int64_t lastFrame = -1; // in which it was shown
    std::vector<CameraExtension*> extensions;

    BOOST_DESCRIBE_CLASS(VirtualCamera, (Component),
                         (Follow, LookAt, Lens, Priority, Offset, Axes, ScreenPlace, PlaceDamping, AimDamping, Noise,
                          NoiseStrength),
                         (), ())
};

} // namespace Engine
