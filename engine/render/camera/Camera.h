#pragma once

#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/camera/CameraView.h"
#include "engine/scene/Component.h"
#include "engine/scene/LayerMask.h"

#include <array>
#include <boost/describe/enum.hpp>
#include <memory>
#include <optional>

namespace Engine
{

enum class CameraKind
{
    Game,
    Preview // of tools and studios: effects leave it alone
};
BOOST_DESCRIBE_ENUM(CameraKind, Game, Preview)

/// Looks along its object's forward axis, and fills the window or a texture in each frame while it is enabled.
class Camera : public Component
{
public:
    float FieldOfView = 60; // vertical degrees
    float NearClip = 0.3f, FarClip = 1000;

    /// Width by height. None takes that of the target.
    std::optional<float> Aspect;

    LayerMask CullingMask;

    /// By layer of the object: from where on it isn't drawn; 0 means the far plane.
    std::array<float, 32> LayerCullDistances{};

    /// Cameras draw in this order. The first one of a target draws the background, later ones draw over it.
    int Order = 0;

    CameraKind Kind = CameraKind::Game;

    /// None is the window.
    std::shared_ptr<RenderTexture> Target;

    /// In place of the environment's background. A transparent one keeps the picture's opacity for later use.
    std::optional<Color> Background;

    /// Width by height of its picture.
    float AspectRatio() const;

    CameraView View() const;
    CameraView ViewFor(int width, int height) const;

    /// In pixels of the target, from the bottom left; z is the distance along the view, negative behind the camera.
    Vec3 WorldToScreen(Vec3 world) const;

    /// Whether it is in the picture, were it not for what stands before it.
    bool Shows(Vec3 world) const;

    /// The place at that distance along the view, under a pixel.
    Vec3 ScreenToWorld(Vec3 screen) const;

    /// One picture at once, outside the frame. False when the device can't; with drawing off the texture stays clear
    /// and the answer is true.
    bool RenderNow(RenderTexture& target);

    /// Around each camera's picture.
    static Event<Camera&> Drawing, Drawn;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    IVec2 TargetSize() const;

    BOOST_DESCRIBE_CLASS(Camera, (Component),
                         (FieldOfView, NearClip, FarClip, Aspect, CullingMask, LayerCullDistances, Order, Kind, Target,
                          Background),
                         (), ())
};

} // namespace Engine
