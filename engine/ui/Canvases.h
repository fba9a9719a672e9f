#pragma once

#include "engine/core/Ref.h"
#include "engine/core/Subscription.h"
#include "engine/ui/CanvasPainter.h"
#include "engine/ui/CanvasWalk.h"

#include <vector>

namespace Engine
{

class Canvas;

/// All canvases of the running application: lays them out once in each frame, after the scopes' PostLateTick, and draws
/// them over everything else.
class Canvases
{
public:
    static Canvases& Current();

    Canvases();

    /// Those that are active and lie in no other canvas, lowest first.
    const std::vector<Canvas*>& Roots();

private:
    friend class Canvas;

    void Add(Canvas& canvas) { canvases.push_back(&canvas); }

    void Remove(Canvas& canvas) { std::erase(canvases, &canvas); }

    void LayOut();
    void Paint();
    void PaintInWorld(Canvas& canvas);

    std::vector<Canvas*> canvases, roots, screens;
    CanvasWalk walk;
    CanvasPainter painter;
    Subscription steps[2];
};

} // namespace Engine
