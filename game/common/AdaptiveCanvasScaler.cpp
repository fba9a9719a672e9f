/*
 * Derives the canvas's match value from the window's aspect ratio, once on creation and again in
 * each late update, so no resize event is needed.
 */
#include "game/common/AdaptiveCanvasScaler.h"

#include "engine/data/TypeOf.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace KV
{

void AdaptiveCanvasScaler::Mark(Marks<AdaptiveCanvasScaler>& marks)
{
    marks.Needs<Canvas>();
}

void AdaptiveCanvasScaler::OnCreated()
{
    LateUpdate();
}

/// A window can change its shape at any time.
void AdaptiveCanvasScaler::LateUpdate()
{
    const Display& display = Application::Current().Display();
    // With limits of 1.5 and 2, an aspect of 1.75 gives a match value of 0.5.
    const float aspect = static_cast<float>(display.Width()) / static_cast<float>(display.Height());
    if (Canvas* canvas = Get<Canvas>())
        canvas->MatchHeight = InverseLerp(MatchWidthMinAspectRatio, MatchHeightMaxAspectRatio, aspect);
}

} // namespace KV
