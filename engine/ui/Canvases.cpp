/*
 * Keeps the list of enabled canvases and serves two steps: LayOut arranges each outermost canvas,
 * and Paint turns them into batches. Screen canvases share one walk and one painter, and their
 * batches go to Graphics; each canvas in the world is walked alone and hands its batches to the
 * renderer beside it.
 */
#include "engine/ui/Canvases.h"

#include "engine/host/Application.h"
#include "engine/render/CanvasBatch.h"
#include "engine/render/Graphics.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/internal/Fonts.h"
#include "engine/ui/layout/Layout.h"

#include <algorithm>

namespace Engine
{

Canvases& Canvases::Current()
{
    return Application::Current().Shared<Canvases>();
}

Canvases::Canvases()
    : steps{Application::Current().On(FrameStep::Layout, [this] { LayOut(); }),
            Graphics::Current().Preparing.Subscribe([this] { Paint(); })}
{}

const std::vector<Canvas*>& Canvases::Roots()
{
    // The list is refilled by each call, so a result must not be held or looped over across
    // another call.
    roots.clear();
    std::ranges::copy_if(canvases, std::back_inserter(roots), [](Canvas* canvas) { return &canvas->Root() == canvas; });
    // The id settles equal orders, so such canvases don't swap places between frames.
    std::ranges::sort(roots, {}, [](Canvas* canvas) { return std::pair(canvas->SortingOrder, canvas->InstanceId()); });
    return roots;
}

void Canvases::Paint()
{
    screens.clear();
    for (Canvas* canvas : Roots())
    {
        if (canvas->Kind == CanvasKind::Screen)
            screens.push_back(canvas);
        else
            PaintInWorld(*canvas);
    }
    // PaintInWorld leaves its own matrix in the shared walk, which would misplace the screen
    // canvases.
    walk.ToSheet = {};
    walk.Run(screens);
    Graphics::Current().Screen = painter.Paint(walk);
    Fonts::Current().Letters.Complete();
}

/// Such a canvas has a renderer beside it, whose units are its own.
void Canvases::PaintInWorld(Canvas& canvas)
{
    // A painter compares each frame with its last one, so a canvas needs its own to find its
    // batches again.
    if (!canvas.painter) canvas.painter = std::make_unique<CanvasPainter>();
    walk.ToSheet = canvas.Element().WorldToLocal();
    Canvas* const alone[] = {&canvas};
    walk.Run(alone);
    canvas.Object().GetOrAdd<CanvasRenderer>().Batches = canvas.painter->Paint(walk);
}

void Canvases::LayOut()
{
    constexpr int mostPasses = 4;
    // Goes by index and checks the canvas before every pass, since the list or the canvas may
    // change during a rebuild. Passes repeat while ReportSizes returns true, but four at most.
    for (std::size_t i = 0; i < canvases.size(); i++)
    {
        const Ref<Canvas> canvas = *canvases[i];
        for (int pass = 0; pass < mostPasses && canvas && canvas->IsActive() && &canvas->Root() == canvas.Get(); pass++)
        {
            Layout::RebuildNow(canvas->Element());
            if (!Layout::ReportSizes(canvas->Element())) break;
        }
    }
}

} // namespace Engine
