#pragma once

#include "engine/host/WindowEvent.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine
{

class Settings;

/// A second OpenGL context that shares textures, buffers and programs with the display's, for one worker thread. Made
/// and destroyed on the main thread.
class GraphicsContext
{
public:
    virtual ~GraphicsContext() = default;

    /// On the worker: its OpenGL calls go here from now on, until Release.
    virtual void MakeCurrent() = 0;
    virtual void Release() = 0;
};

/// Where pictures go: a window, an invisible picture of the same size, or nowhere. The first two bring an OpenGL ES 3.0
/// context, which is current on the main thread.
class Display
{
public:
    enum class Kind
    {
        None,      // no video at all; the size still counts for layout and cameras
        Offscreen, // needs no screen
        Window
    };

    /// Reads the settings display and size. Throws an Error that says what is missing when there is no screen
    /// or no OpenGL ES 3.0.
    explicit Display(const Settings& settings);
    ~Display();
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    Kind What() const { return kind; }

    /// Whether there is an OpenGL context.
    bool CanDraw() const { return kind != Kind::None; }

    /// In pixels.
    int Width() const { return width; }

    int Height() const { return height; }

    /// A player resizes a window by hand; tests and tools call this.
    void Resize(int width, int height);

    void MakeCurrent();

    /// Shows what was drawn since the last call.
    void Present();

    /// Fills the whole picture with one colour; for the moments before anything else can draw.
    void Clear(float red, float green, float blue);

    std::unique_ptr<GraphicsContext> CreateSharedContext();

    void SetTitle(const std::string& title);

    /// What the window reported since the last call.
    struct News
    {
        std::vector<WindowEvent> Events;
        bool WantsClose = false;
        bool HasFocus = true;
        bool IsMinimized = false;
    };

    /// For the main loop.
    News TakeNews();
    void WaitForNews(double seconds);

private:
    struct Window;

    Kind kind;
    int width = 0, height = 0;
    News news;
    std::unique_ptr<Window> window; // none without video
};

} // namespace Engine
