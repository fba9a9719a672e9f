#include "engine/ui/Canvases.h"

#include "engine/host/Application.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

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

std::vector<Canvas*> Canvases::Roots() const
{
    std::vector<Canvas*> roots;
    std::ranges::copy_if(canvases, std::back_inserter(roots), [](Canvas* canvas) { return &canvas->Root() == canvas; });
    std::ranges::sort(roots, {}, [](Canvas* canvas) { return std::pair(canvas->SortingOrder, canvas->InstanceId()); });
    return roots;
}

void Canvases::Paint()
{
    std::vector<Canvas*> screens = Roots();
    std::erase_if(screens, [](const Canvas* canvas) { return canvas->Kind != CanvasKind::Screen; });
    walk.Run(screens);
    Graphics::Current().Screen = painter.Paint(walk);
}

void Canvases::LayOut()
{
    constexpr int mostPasses = 4;
    for (const Ref<Canvas>& canvas : std::vector<Ref<Canvas>>(canvases.begin(), canvases.end()))
        for (int pass = 0; pass < mostPasses && canvas && canvas->IsActive() && &canvas->Root() == canvas.Get(); pass++)
        {
            Layout::RebuildNow(canvas->Element());
            if (!Layout::ReportSizes(canvas->Element())) break;
        }
}

} // namespace Engine
