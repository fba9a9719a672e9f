/*
 * Owns the program's picture: nothing at all, a hidden window for offscreen pictures, or a real
 * window, each of the latter two with an OpenGL ES context. The settings choose the kind and size
 * once, in the constructor. SDL's events are polled in TakeNews, translated by the inner Window
 * into the engine's own events, and gathered in a news record that the caller takes away as a
 * copy. Positions leave here in pixels, counted from the bottom left, whatever units and direction
 * SDL used. Without a window most calls do nothing, yet Resize still reports its new size.
 */
#include "engine/host/Display.h"

#include "engine/core/Errors.h"
#include "engine/core/Text.h"
#include "engine/host/Settings.h"

#include <GLES3/gl3.h>
#include <SDL2/SDL.h>
#include <algorithm>
#include <cstdlib>
#include <fmt/format.h>
#include <optional>
#include <tuple>

namespace Engine
{

namespace
{

const Setting DisplaySetting("display", "KIND", "is a window, offscreen (pictures without a window) or none");
const Setting SizeSetting("size", "540x960",
                          "is that of the window or picture, in pixels; a window fits the screen without it");

struct DestroyWindow
{
    void operator()(SDL_Window* window) const { SDL_DestroyWindow(window); }
};

using WindowHandle = std::unique_ptr<SDL_Window, DestroyWindow>;

// The text comes from SDL's last error, so this must be called before another SDL call can replace
// it.
[[noreturn]] void Fail(std::string_view what)
{
    throw Error(fmt::format("{}: {}.", what, SDL_GetError()));
}

Display::Kind ReadKind(const Settings& settings)
{
    const std::string name = settings.Text(DisplaySetting, "none");
    if (name == "none") return Display::Kind::None;
    if (name == "offscreen") return Display::Kind::Offscreen;
    if (name == "window") return Display::Kind::Window;
    throw InvalidDataError("The setting \"display\" must be window, offscreen or none.");
}

/// Width and height.
std::pair<int, int> ReadSize(const Settings& settings)
{
    const std::string text = settings.Text(SizeSetting, "540x960");
    const std::size_t x = text.find('x');
    // A part that is no number becomes 0 and is refused below. Without an 'x' the whole text is
    // read as the width and the height is 0, so "540" fails while "540x960" gives 540 and 960.
    const int width = ParseNumber<int>(text.substr(0, x)).value_or(0);
    const int height = x == std::string::npos ? 0 : ParseNumber<int>(text.substr(x + 1)).value_or(0);
    if (std::min(width, height) < 1 || std::max(width, height) > 16384)
        throw InvalidDataError("The setting \"size\" must be like 540x1200, each from 1 to 16384 pixels.");
    return {width, height};
}

/// SDL's video part, ended with the display.
class Video
{
public:
    explicit Video(Display::Kind kind)
    {
        // The last argument 0 leaves a value alone that the environment already has.
        setenv("LP_NUM_THREADS", "3", 0); // Mesa without a graphics card: more threads gain nothing, and jobs need them
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // the application has its own
        // With these two, SDL doesn't repeat a touch as a mouse event or a mouse click as a touch.
        // Otherwise one press would arrive twice, under two different finger numbers.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
        // A null hint leaves the choice of the driver to SDL. It is read when the video part
        // starts, so it has to be set before Start.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, kind == Display::Kind::Offscreen ? "offscreen" : nullptr);
        Start();
        if (!HasUsualColors())
        {
            // The EGL hint counts only when the video part starts, so SDL must be ended before it
            // is changed and then started again.
            SDL_QuitSubSystem(parts);
            SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "0"); // through EGL, SDL draws in 24 bits there: all is noise
            SDL_Delay(200); // a bare X server, left by its last client, begins anew and answers nobody meanwhile
            Start();
        }
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        if (kind == Display::Kind::Window && (driver == "offscreen" || driver == "dummy"))
        {
            // A constructor that throws gets no destructor call, so the video part has to be ended
            // by hand here.
            SDL_QuitSubSystem(parts);
            throw Error("There is no screen to open a window on.");
        }
    }

    ~Video() { SDL_QuitSubSystem(parts); }

    Video(const Video&) = delete;
    Video& operator=(const Video&) = delete;

private:
    static void Start()
    {
        if (SDL_InitSubSystem(parts) != 0) Fail("There is no screen to open a window on");
    }

    /// Remote desktops may have 16 or 30 bits.
    static bool HasUsualColors()
    {
        SDL_DisplayMode mode;
        // When the desktop's mode can't be read, the colors count as usual, and no restart is
        // tried.
        return SDL_GetDesktopDisplayMode(0, &mode) != 0 || SDL_BITSPERPIXEL(mode.format) == 24;
    }

    static constexpr Uint32 parts = SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER; // the latter rumble
};

/// A phone's shape that leaves room for a title bar.
std::pair<int, int> SizeForScreen()
{
    SDL_Rect screen;
    if (SDL_GetDisplayBounds(0, &screen) != 0) Fail("The screen doesn't tell its size");
    // A screen 1080 high gives 1080 * 8 / 9 = 960, and then a width of 960 * 9 / 16 = 540. The
    // lower bound of 16 keeps the width at 9 or more.
    const int height = std::max(screen.h * 8 / 9, 16);
    return {height * 9 / 16, height};
}

WindowHandle OpenWindow(int width, int height, Uint32 flags)
{
    // With high DPI allowed, the picture may have more pixels than the width and height asked for
    // here, which is why MeasurePicture asks for both sizes.
    SDL_Window* window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                          flags | SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!window) Fail("The window can't be opened");
    return WindowHandle(window);
}

/// An OpenGL ES 3.0 context and the window it was made for.
struct Graphics
{
    Graphics(std::pair<int, int> size, Uint32 flags, bool isShared)
    {
        // SDL reads these attributes when it creates the window and the context, so they come
        // first. Sharing refers to the context that is current on this thread at that moment.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        SDL_GL_SetAttribute(SDL_GL_SHARE_WITH_CURRENT_CONTEXT, isShared ? 1 : 0);
        Window = OpenWindow(size.first, size.second, flags);
        Context = SDL_GL_CreateContext(Window.get());
        // If this throws, the destructor below doesn't run, but the window, already a complete
        // member, is still destroyed.
        if (!Context) Fail("This machine has no OpenGL ES 3.0 (Debian's package for it is libgl1-mesa-dri)");
    }

    // The body runs before the members go, so the context is deleted while its window still
    // exists.
    ~Graphics() { SDL_GL_DeleteContext(Context); }

    Graphics(const Graphics&) = delete;
    Graphics& operator=(const Graphics&) = delete;

    WindowHandle Window;
    SDL_GLContext Context;
};

// A second context that shares objects such as textures with the one that was current when it was
// made. A context needs a window, so it brings a tiny hidden one. MakeCurrent and Release must
// come in pairs and not nested: a second MakeCurrent would overwrite what Release has to restore.
class SharedContext final : public GraphicsContext
{
public:
    SharedContext() : graphics({16, 16}, SDL_WINDOW_HIDDEN, true) {}

    void MakeCurrent() override
    {
        // Both are kept by SDL for each thread. On a thread that had no context they are null, and
        // Release then simply detaches this one.
        windowBefore = SDL_GL_GetCurrentWindow();
        contextBefore = SDL_GL_GetCurrentContext();
        if (SDL_GL_MakeCurrent(graphics.Window.get(), graphics.Context) != 0)
            Fail("The shared OpenGL context can't be used");
    }

    /// The main thread may have done the worker's job itself, and goes on drawing.
    void Release() override { SDL_GL_MakeCurrent(windowBefore, contextBefore); }

private:
    Graphics graphics;
    SDL_Window* windowBefore = nullptr;
    SDL_GLContext contextBefore = nullptr;
};

} // namespace

struct Display::Window
{
    Window(Kind kind, std::optional<std::pair<int, int>> size, News& news)
        : news(news), video(kind), graphics(size ? *size : SizeForScreen(),
                                            kind == Kind::Window ? SDL_WINDOW_RESIZABLE : SDL_WINDOW_HIDDEN, false)
    {
        MeasurePicture();
    }

    SDL_Window* Handle() const { return graphics.Window.get(); }

    void Translate(const SDL_Event& event);
    void TranslateWindow(const SDL_WindowEvent& event);
    void TranslateTouch(const SDL_TouchFingerEvent& event);
    void AddMouse(TouchEvent::Kind what, int x, int y, bool isPressed);
    int FingerNumber(SDL_FingerID id, bool isLifted);
    void MeasurePicture();

    News& news;
    // Must stay before the graphics: members are made in this order and destroyed in reverse, and
    // a window and context need SDL's video part running for their whole life.
    Video video;
    Graphics graphics;
    int pictureWidth = 0, pictureHeight = 0; // pixels
    float pixelsPerPoint = 1;                // the window system may count in larger units than pixels
    // The index gives the finger's number, and an empty place is free for the next finger.
    std::vector<std::optional<SDL_FingerID>> fingers;
};

Display::Display(const Settings& settings) : kind(ReadKind(settings))
{
    // The size is read and checked for every kind, so a bad setting is an error even without a
    // display.
    std::tie(width, height) = ReadSize(settings);
    if (kind == Kind::None) return;
    // Only a real window without a "size" setting is fitted to the screen; an offscreen picture
    // takes the default size instead.
    const bool fitsScreen = kind == Kind::Window && !settings.Has(SizeSetting);
    window = std::make_unique<Window>(kind, fitsScreen ? std::nullopt : std::optional(std::pair(width, height)), news);
    // The window system may not grant the size asked for, and pixels may differ from its units, so
    // the measured size replaces the setting's.
    width = window->pictureWidth;
    height = window->pictureHeight;
}

Display::~Display() = default;

void Display::Resize(int newWidth, int newHeight)
{
    if (newWidth < 1 || newHeight < 1) throw ArgumentOutOfRangeError(newWidth < 1 ? "newWidth" : "newHeight");
    if (kind == Kind::Window)
    {
        SDL_SetWindowSize(window->Handle(), newWidth, newHeight); // the window reports what it made of this
        return;
    }
    width = newWidth;
    height = newHeight;
    news.Events.push_back(ResizeEvent{width, height});
    if (kind == Kind::None) return;
    // The context moves to a new window and keeps its textures and other objects. It has to be
    // made current there before the assignment below destroys the old window.
    WindowHandle resized = OpenWindow(width, height, SDL_WINDOW_HIDDEN); // an offscreen picture can't grow
    SDL_GL_MakeCurrent(resized.get(), window->graphics.Context);
    window->graphics.Window = std::move(resized);
    window->MeasurePicture();
}

void Display::MakeCurrent()
{
    if (window && SDL_GL_MakeCurrent(window->Handle(), window->graphics.Context) != 0)
        Fail("The window's OpenGL context can't be used");
}

void Display::Present()
{
    if (window) SDL_GL_SwapWindow(window->Handle());
}

void Display::Clear(float red, float green, float blue)
{
    if (!window) return;
    // Scissor and color mask also limit glClear, so both are reset to reach the whole picture.
    // They stay reset afterwards, as does the binding to the window's own framebuffer. The
    // display's context must already be current.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(red, green, blue, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

std::unique_ptr<GraphicsContext> Display::CreateSharedContext()
{
    if (!window) return nullptr;
    // The new context shares with whichever is current, so the display's own must be current
    // first. Creating a context makes that one current, hence the second call.
    MakeCurrent();
    auto context = std::make_unique<SharedContext>();
    MakeCurrent();
    return context;
}

void Display::SetTitle(const std::string& title)
{
    if (window) SDL_SetWindowTitle(window->Handle(), title.c_str());
}

Display::News Display::TakeNews()
{
    if (window)
    {
        SDL_Event event;
        while (SDL_PollEvent(&event))
            window->Translate(event);
        // Taken over after the queue is empty, so the size matches the last of several resizes.
        width = window->pictureWidth;
        height = window->pictureHeight;
    }
    News taken = news;
    // Events and the wish to close are handed out once. Focus and minimised state stay, because
    // they describe a condition that lasts until SDL reports another.
    news.Events.clear();
    news.WantsClose = false;
    return taken;
}

void Display::WaitForNews(double seconds)
{
    // With a null event SDL leaves what arrived in its queue, where TakeNews finds it. The time is
    // cut to whole milliseconds: 0.25 seconds wait up to 250. Without a window this returns at
    // once.
    if (window) SDL_WaitEventTimeout(nullptr, static_cast<int>(seconds * 1000));
}

void Display::Window::Translate(const SDL_Event& event)
{
    switch (event.type)
    {
    case SDL_QUIT:
        news.WantsClose = true;
        break;
    case SDL_WINDOWEVENT:
        // SDL's queue serves all windows, including the hidden ones of shared contexts, whose news
        // must not count as the display's.
        if (event.window.windowID == SDL_GetWindowID(Handle())) TranslateWindow(event.window);
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT)
            AddMouse(TouchEvent::Kind::Down, event.button.x, event.button.y, true);
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
            AddMouse(TouchEvent::Kind::Up, event.button.x, event.button.y, false);
        break;
    case SDL_MOUSEMOTION:
        // Moves are reported without a pressed button too; the flag tells a drag from mere
        // hovering.
        AddMouse(TouchEvent::Kind::Moved, event.motion.x, event.motion.y, event.motion.state & SDL_BUTTON_LMASK);
        break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        TranslateTouch(event.tfinger);
        break;
    case SDL_MOUSEWHEEL: {
        // Some systems report the wheel reversed and say so; the sign undoes that, so both kinds
        // give the same direction.
        const float sign = event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1;
        news.Events.push_back(WheelEvent{sign * event.wheel.preciseX, sign * event.wheel.preciseY,
                                         event.wheel.mouseX * pixelsPerPoint,
                                         pictureHeight - event.wheel.mouseY * pixelsPerPoint});
        break;
    }
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
        const Uint16 held = event.key.keysym.mod;
        news.Events.push_back(KeyEvent{SDL_GetKeyName(event.key.keysym.sym), event.type == SDL_KEYDOWN,
                                       event.key.repeat != 0, (held & KMOD_SHIFT) != 0, (held & KMOD_CTRL) != 0,
                                       (held & KMOD_ALT) != 0});
        break;
    }
    case SDL_TEXTINPUT:
        news.Events.push_back(TextEvent{event.text.text});
        break;
    default:
        break;
    }
}

void Display::Window::TranslateWindow(const SDL_WindowEvent& event)
{
    switch (event.event)
    {
    // SDL adds SDL_QUIT by itself only when its last window closes. A shared context's hidden
    // window may still be open, so this event has to count as well.
    case SDL_WINDOWEVENT_CLOSE:
        news.WantsClose = true;
        break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        news.HasFocus = true;
        break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        news.HasFocus = false;
        break;
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN:
        news.IsMinimized = true;
        break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_SHOWN:
        news.IsMinimized = false;
        break;
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        // Measure first: the event carries sizes in the window system's units, while the
        // ResizeEvent must carry pixels.
        MeasurePicture();
        news.Events.push_back(ResizeEvent{pictureWidth, pictureHeight});
        break;
    default:
        break;
    }
}

/// A touch comes in parts of the window, and under an id that the system never uses again.
void Display::Window::TranslateTouch(const SDL_TouchFingerEvent& event)
{
    const bool isLifted = event.type == SDL_FINGERUP;
    const auto what = isLifted                         ? TouchEvent::Kind::Up
                      : event.type == SDL_FINGERMOTION ? TouchEvent::Kind::Moved
                                                       : TouchEvent::Kind::Down;
    // SDL gives both places from 0 to 1, with y from the top. In a picture 960 high, 0.25 becomes
    // 0.75 * 960 = 720 from the bottom.
    news.Events.push_back(TouchEvent{what, FingerNumber(event.fingerId, isLifted), event.x * pictureWidth,
                                     (1 - event.y) * pictureHeight, !isLifted});
}

void Display::Window::AddMouse(TouchEvent::Kind what, int x, int y, bool isPressed)
{
    // With 2 pixels per point and a picture 1920 high, the point (50, 100) becomes 100 across and
    // 1920 - 200 = 1720 up.
    news.Events.push_back(
        TouchEvent{what, TouchEvent::Mouse, x * pixelsPerPoint, pictureHeight - y * pixelsPerPoint, isPressed});
}

/// The lowest free number for a new finger, kept until it is lifted.
int Display::Window::FingerNumber(SDL_FingerID id, bool isLifted)
{
    // Looks for the finger itself, then for a free place, and then adds one. With A and B down in
    // places 0 and 1, lifting A frees place 0, and a new finger C takes it while B keeps its
    // number. The lifting event itself still carries the old number, since only the place is
    // emptied. Numbers start one above the mouse's, so they never collide with it.
    auto place = std::ranges::find(fingers, std::optional(id));
    if (place == fingers.end()) place = std::ranges::find(fingers, std::optional<SDL_FingerID>());
    if (place == fingers.end()) place = fingers.insert(place, std::nullopt);
    *place = isLifted ? std::nullopt : std::optional(id);
    return TouchEvent::Mouse + 1 + static_cast<int>(place - fingers.begin());
}

void Display::Window::MeasurePicture()
{
    int points = 1;
    SDL_GetWindowSize(Handle(), &points, nullptr);
    SDL_GL_GetDrawableSize(Handle(), &pictureWidth, &pictureHeight);
    // The width alone sets the scale for both directions: 1080 pixels over 540 points give 2. The
    // bound of 1 prevents a division by zero.
    pixelsPerPoint = static_cast<float>(pictureWidth) / static_cast<float>(std::max(1, points));
}

} // namespace Engine
