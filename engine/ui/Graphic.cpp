/*
 * Redraws a graphic's mesh only if it was marked stale, its rectangle changed, or a watched field
 * of it or of a mesh effect beside it did. Effects edit the mesh after Draw, and the extent is
 * measured last, so it includes their changes.
 */
#include "engine/ui/Graphic.h"

namespace Engine
{

const CanvasMesh& Graphic::Refresh()
{
    if (!HasChanged()) return mesh;
    mesh.Clear();
    Draw(mesh);
    for (UiComponent* part : Element().Parts())
        if (IMeshEffect* effect = part->As<IMeshEffect>()) effect->Edit(mesh);
    extent = Rect::Nothing();
    for (const CanvasVertex& vertex : mesh.Vertices)
        extent.Encapsulate(vertex.Position.XY());
    // CanvasPainter compares this number to see whether a batch must be filled again.
    edition++;
    return mesh;
}

bool Graphic::HasChanged()
{
    bool hasChanged = std::exchange(isStale, false);
    if (const Rect place = Element().GetRect(); std::exchange(drawnPlace, place) != place) hasChanged = true;

    std::size_t count = 0;
    for (UiComponent* part : Element().Parts())
    {
        if (part != this && !part->As<IMeshEffect>()) continue;
        const TypeInfo* type = part->Type().Description;
        if (!type) continue;
        // Gives the start of the whole object, whichever base the pointer refers to.
        const void* start = dynamic_cast<const void*>(part);
        if (count == watches.size() || watches[count].first != part)
        {
            // From the first part that differs, all later watches are dropped and made anew.
            watches.resize(count);
            watches.emplace_back(part, FieldWatch(*type, start));
            hasChanged = true;
        }
        else if (watches[count].second.HasChanged(start))
            hasChanged = true;
        count++;
    }
    // Catches parts that were removed from the end, which the loop never meets.
    if (count != watches.size()) hasChanged = true;
    watches.resize(count);
    return hasChanged;
}

} // namespace Engine
