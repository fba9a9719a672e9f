/*
 * Keeps a screen canvas as large as the display and tells a walk which canvas, layer and receiver
 * hold for what lies below it. Enabling registers the canvas with Canvases and fills the screen,
 * and ArrangeSelf fills it again on the width axis. Scale comes from the outermost canvas, found
 * through Root.
 */
#include "engine/ui/Canvas.h"

#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvases.h"
#include "engine/ui/Pointers.h"

#include <algorithm>
#include <cmath>

namespace Engine
{

namespace
{

Vec2 ScreenSize()
{
    const Display& display = Application::Current().Display();
    // At least one pixel, since an empty display could make the scale 0, and FillScreen divides by
    // it.
    return {static_cast<float>(std::max(display.Width(), 1)), static_cast<float>(std::max(display.Height(), 1))};
}

} // namespace

Canvas& Canvas::Root()
{
    Canvas* root = this;
    for (SceneObject* object = Object().Parent(); object; object = object->Parent())
        if (Canvas* canvas = object->Get<Canvas>()) root = canvas;
    return *root;
}

float Canvas::ScaleFactor()
{
    const Canvas& root = Root();
    if (root.Kind == CanvasKind::World) return 1;
    const Vec2 ratio = ScreenSize() / root.ReferenceSize;
    const float match = Clamp01(root.MatchHeight);
    // With ratios 2 and 1, from 2160 x 1920 against 1080 x 1920, a match of 0 gives 2, 0.5 gives
    // about 1.41 and 1 gives 1.
    return std::pow(ratio.x, 1 - match) * std::pow(ratio.y, match);
}

Rect Canvas::PixelRect()
{
    return {Vec2(), ScreenSize()};
}

void Canvas::OnEnabled()
{
    UiComponent::OnEnabled();
    Canvases::Current().Add(*this);
    FillScreen();
}

void Canvas::OnDisabled()
{
    UiComponent::OnDisabled();
    Canvases::Current().Remove(*this);
}

void Canvas::ArrangeSelf(LayoutAxis axis)
{
    if (axis == LayoutAxis::Width) FillScreen();
}

void Canvas::Visit(CanvasWalk& walk)
{
    if (!walk.Now.Canvas || OverrideSorting) walk.BeginLayer(SortingOrder);
    const InputReceiver* receiver = Get<InputReceiver>();
    walk.Now.Canvas = this;
    walk.Now.HasReceiver = receiver && receiver->IsActive();
}

void Canvas::FillScreen()
{
    if (Kind != CanvasKind::Screen || &Root() != this) return;
    const float scale = ScaleFactor();
    const Vec2 pixels = ScreenSize();
    RectTransform& rect = Element();
    rect.SetSize(pixels / scale);
    rect.SetLocalScale(Vec3(scale));
    // The position is where the pivot lies, so a pivot of 0.5 on 1080 pixels needs 540 to keep the
    // left edge at 0.
    rect.SetLocalPosition(Vec3(pixels * rect.Pivot(), 0));
}

/// From now on, fingers are followed.
void InputReceiver::OnEnabled()
{
    (void)Pointers::Current();
}

} // namespace Engine
