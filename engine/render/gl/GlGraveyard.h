#pragma once

#include "engine/render/gl/GlObject.h"

namespace Engine
{

/// Names that nobody uses any more, until the main thread frees them. Callable from any thread.
class GlGraveyard
{
public:
    /// The number of the present display, never used again; 0 while there is none.
    static int Display();

    /// On the main thread: a display begins or ends. What belonged to the last one is gone with it.
    static void BeginDisplay();
    static void EndDisplay();

    static void Add(GlObject::Kind kind, unsigned name, int display);

    /// On the main thread, with the context current.
    static void Free();
};

} // namespace Engine
