/*
 * Narrows the clip of a canvas walk to the element's bounds, so that masks within masks leave what
 * they share, and adds an edge for round corners or fading.
 */
#include "engine/ui/Mask.h"

#include "engine/ui/Canvas.h"

namespace Engine
{

void Mask::Visit(CanvasWalk& walk)
{
    if (walk.Now.Canvas && walk.Now.Canvas->Root().Kind == CanvasKind::World) return;
    Rect place = Rect::Nothing();
    for (const Vec3& corner : Element().WorldCorners())
        place.Encapsulate(corner.XY());
    const float size = Element().Size().x;
    // An element 200 wide that covers 100 has a scale of 0.5, so a softness of 20 fades over 10.
    const float scale = size > 0 ? place.Size().x / size : 1;
    const Vec2 fade(Softness * scale);
    const Vec2 seen(Includes(Fades, LayoutAxis::Width) ? fade.x : 0, Includes(Fades, LayoutAxis::Height) ? fade.y : 0);
    CanvasClip& clip = walk.Now.Clip;
    clip.Area = {Max(clip.Area.Min, place.Min - seen), Min(clip.Area.Max, place.Max + seen)};
    if (Radius <= 0 && Softness <= 0) return;
    // The new edge goes first and the former first one second; one behind that is dropped.
    clip.Edges = {CanvasClip::Edge{{place.Min - fade, place.Max + fade}, Radius * scale, fade.x}, clip.Edges[0]};
}

} // namespace Engine
