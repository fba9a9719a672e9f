#pragma once

#include "engine/ui/CanvasMesh.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/binding/FieldWatch.h"

namespace Engine
{

/// Base of everything on a canvas that can be seen, and touched where it is.
class Graphic : public UiComponent
{
public:
    Engine::Color Color{1, 1, 1, 1};

    /// Switched off, touches go through it to what lies below.
    bool IsTouchTarget = true;

    /// Adds its triangles, in the element's own space. Called again only when something described has changed, here, in
    /// the element's rectangle or in what edits the mesh; for anything else call Redraw.
    virtual void Draw(CanvasMesh& mesh) = 0;

    void Redraw() { isStale = true; }

    /// For the canvas: what Draw has made last, renewed where that is needed, and the number of renewals so far.
    const CanvasMesh& Refresh();

    int Edition() const { return edition; }

    /// Around everything that was drawn, in the element's own space.
    const Rect& Extent() const { return extent; }

private:
    bool HasChanged();

    CanvasMesh mesh;
    std::vector<std::pair<UiComponent*, FieldWatch>> watches; // of itself and of the effects beside it
    Rect drawnPlace;                                          // of the element, around its pivot
    Rect extent;
    int edition = 0;
    bool isStale = true;

    BOOST_DESCRIBE_CLASS(Graphic, (UiComponent), (Color, IsTouchTarget), (), ())
};

} // namespace Engine
