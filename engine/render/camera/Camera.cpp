/*
 * Turns a camera's place and lens into views, and converts between world and screen. The
 * conversions build the view afresh at each call from the target's size, or the display's without
 * a target. Being enabled enters the camera in Graphics, which does the drawing.
 */
#include "engine/render/camera/Camera.h"

#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{

Event<Camera&> Camera::Drawing, Camera::Drawn;

IVec2 Camera::TargetSize() const
{
    if (Target) return {Target->Width(), Target->Height()};
    const Display& display = Application::Current().Display();
    return {display.Width(), display.Height()};
}

float Camera::AspectRatio() const
{
    const Vec2 size(TargetSize());
    return Aspect.value_or(size.x / size.y);
}

CameraView Camera::View() const
{
    const IVec2 size = TargetSize();
    return ViewFor(size.x, size.y);
}

CameraView Camera::ViewFor(int width, int height) const
{
    const float aspect = Aspect.value_or(static_cast<float>(width) / static_cast<float>(height));
    // Keeps the projection valid: near stays above 0, and far lies at least 1% beyond it, so their
    // difference can't become 0.
    const float near = std::max(NearClip, 1e-3f), far = std::max(FarClip, near * 1.01f);
    const Matrix4 projection = PerspectiveMatrix(std::clamp(FieldOfView, 0.1f, 179.f), aspect, near, far);
    return CameraView::From(GetTransform().Position(), GetTransform().Rotation(), projection);
}

Vec3 Camera::WorldToScreen(Vec3 world) const
{
    const CameraView view = View();
    const Vec4 clip = view.ViewProjection * Vec4(world, 1);
    const float distance = Dot(world - view.Position, view.Forward());
    // A point in the camera's own plane has w = 0; it lands in the middle of the screen instead of
    // at infinity.
    const float scale = clip.w == 0 ? 0 : 1 / clip.w;
    const Vec2 size(TargetSize());
    // From -1 to 1 into pixels: 0 on a target 800 wide gives 400. The third number is the distance
    // along the forward axis, negative behind the camera.
    return {(clip.x * scale + 1) / 2 * size.x, (clip.y * scale + 1) / 2 * size.y, distance};
}

bool Camera::Shows(Vec3 world) const
{
    const Vec3 pixel = WorldToScreen(world);
    // Points behind the camera can also fall on valid pixels, so the distance is tested too.
    return pixel.z > 0 && Rect{{}, Vec2(TargetSize())}.Contains(pixel.XY());
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const
{
    const CameraView view = View();
    const Vec2 size(TargetSize());
    // Undoes WorldToScreen: dividing by the projection's scale gives the sideways offset at
    // distance 1, which `screen.z` then stretches. At the right edge with a scale of 1 and a
    // distance of 10, that is 10 sideways.
    const float x = (screen.x / size.x * 2 - 1) / view.Projection[0].x;
    const float y = (screen.y / size.y * 2 - 1) / view.Projection[1].y;
    return view.Position + view.Rotation * (Vec3(x, y, 1) * screen.z);
}

bool Camera::RenderNow(RenderTexture& target)
{
    return Graphics::Current().DrawNow(*this, target);
}

void Camera::OnEnabled()
{
    Graphics::Current().Add(*this);
}

void Camera::OnDisabled()
{
    Graphics::Current().Remove(*this);
}

} // namespace Engine
