#pragma once

struct SDL_Window;

namespace Engine
{

class Display;

/// What stands behind a display, for the .cpp files of the engine's own back ends. Null without video.
struct NativeWindow
{
    static SDL_Window* Of(const Display& display);
    static void* ContextOf(const Display& display);
};

} // namespace Engine
