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
    CanvasClip& clip = walk.Now.Clip;
    clip.Area = {Max(clip.Area.Min, place.Min), Min(clip.Area.Max, place.Max)};
    if (Radius <= 0 && Softness <= 0) return;
    const float size = Element().Size().x;
    const float scale = size > 0 ? place.Size().x / size : 1;
    for (const LayoutAxis axis : EachAxis)
        if (const int i = static_cast<int>(axis); !Includes(Fades, axis)) // beyond what is seen
        {
            place.Min[i] -= Softness * scale;
            place.Max[i] += Softness * scale;
        }
    clip.Edges = {CanvasClip::Edge{place, Radius * scale, Softness * scale}, clip.Edges[0]};
}

} // namespace Engine
