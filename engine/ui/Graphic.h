#pragma once

#include "engine/ui/UiComponent.h"

namespace Engine
{

class CanvasMesh;

/// Base of everything on a canvas that can be seen, and touched where it is.
class Graphic : public UiComponent
{
public:
    Engine::Color Color{1, 1, 1, 1};

    /// Switched off, touches go through it to what lies below.
    bool IsTouchTarget = true;

    /// Adds its triangles, in the element's own space. Called again only when something described has changed, here, in
    /// the element's size or in what edits the mesh; for anything else call Redraw.
    virtual void Draw(CanvasMesh& mesh) = 0;

    void Redraw() { isStale = true; }

private:
    bool isStale = true;

    BOOST_DESCRIBE_CLASS(Graphic, (UiComponent), (Color, IsTouchTarget), (), ())
};

} // namespace Engine
