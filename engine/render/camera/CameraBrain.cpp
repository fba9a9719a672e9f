/*
 * Keeps a stack of views, the newest on top, and turns it into one pose and lens for the real
 * camera at each camera step. Show lets Choose push the virtual camera that now ranks first, then
 * Mix advances the views, drops what is fully covered and blends the rest from the bottom up.
 * Listeners of Updated come last, when the real camera already has its new values.
 */
#include "engine/render/camera/CameraBrain.h"

#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/render/camera/Camera.h"
#include "engine/render/camera/VirtualCameras.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Engine
{

namespace
{

CameraState Blend(const CameraState& from, const CameraState& to, float share)
{
    return {Lerp(from.Position, to.Position, share), TurnUpright(from.Rotation, to.Rotation, share),
            Lens{Lerp(from.Lens.FieldOfView, to.Lens.FieldOfView, share),
                 Lerp(from.Lens.NearClip, to.Lens.NearClip, share), Lerp(from.Lens.FarClip, to.Lens.FarClip, share)},
            to.Aspect};
}

} // namespace

Event<CameraBrain&> CameraBrain::Updated;

void CameraBrain::OnEnabled()
{
    step = Application::Current().On(FrameStep::Cameras, [this] { Show(); });
}

void CameraBrain::OnDisabled()
{
    step.Reset();
}

Camera& CameraBrain::Output() const
{
    Camera* const camera = Get<Camera>();
    if (!camera) throw InvalidOperationError("A CameraBrain needs a Camera on its object.");
    return *camera;
}

bool CameraBrain::IsLive(const VirtualCamera& camera) const
{
    return std::ranges::any_of(views, [&](const View& view) { return view.Camera.Get() == &camera; });
}

void CameraBrain::Show()
{
    Choose();
    // Until a first view exists the real camera is left alone. Later the stack stays filled even
    // when no virtual camera is enabled.
    if (views.empty()) return;
    const CameraState state = Mix(static_cast<float>(Clock::Current().Delta()));
    Camera& camera = Output();
    camera.GetTransform().SetPose(state.Position, state.Rotation);
    camera.FieldOfView = state.Lens.FieldOfView;
    camera.NearClip = state.Lens.NearClip;
    camera.FarClip = state.Lens.FarClip;
    Updated.RaiseEach("A listener to the camera failed: {0}", *this);
}

/// A new view lies over what is on the screen, blends included.
void CameraBrain::Choose()
{
    VirtualCamera* const first = VirtualCameras::Current().First();
    if (!first || (!views.empty() && views.back().Camera.Get() == first)) return;
    View view{.Camera = first, .Name = first->Name()};
    // The first view, also after Cut, keeps 0 seconds and so covers the screen at once.
    if (!views.empty()) view.Seconds = SecondsBetween(views.back().Name, view.Name);
    views.push_back(std::move(view));
}

CameraState CameraBrain::Mix(float seconds)
{
    const float aspect = Output().AspectRatio();
    for (View& view : views)
    {
        if (VirtualCamera* camera = view.Camera.Get()) view.State = camera->Advance(aspect);
        view.Passed += seconds;
    }
    // Searches from the top for the newest view whose blend is over; base() points one past it,
    // hence the - 1. With A at 0 of 0 seconds, B at 0.6 of 0.6 and C at 0.2 of 0.6, A is dropped
    // and C lies over B at a third of its time.
    const auto covering =
        std::find_if(views.rbegin(), views.rend(), [](const View& view) { return view.Passed >= view.Seconds; });
    if (covering != views.rend()) views.erase(views.begin(), covering.base() - 1);

    CameraState mixed = views.front().State;
    // Views above the front are still unfinished, so Seconds is greater than 0 in this division.
    for (std::size_t i = 1; i < views.size(); i++)
        mixed = Blend(mixed, views[i].State, Evaluate(BlendEase, views[i].Passed / views[i].Seconds));
    return mixed;
}

float CameraBrain::SecondsBetween(const std::string& from, const std::string& to) const
{
    for (const CameraBlend& blend : Blends)
        if ((blend.From.empty() || blend.From == from) && (blend.To.empty() || blend.To == to)) return blend.Seconds;
    return BlendSeconds;
}

} // namespace Engine
