/*
 * Feeds window events to ImGui and draws what the registered painters paint, at the end of the
 * application's Draw step. Feed only queues events; DrawFrame hands them to ImGui before it calls
 * the painters from the lowest layer to the highest. The ImGui context is made in the first frame
 * that has a painter, so methods that ask ImGui check for it first. Fingers that came down here
 * are remembered until they lift, and their later events are kept from the layers behind.
 */
#include "engine/debug/internal/Overlay.h"

#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/render/Graphics.h"

#include <GLES3/gl3.h>
#include <algorithm>
#include <cfloat>
#include <filesystem>
#include <imgui.h>
#include <imgui_impl_opengl3.h>
#include <imgui_internal.h>
#include <map>
#include <string_view>

namespace Engine
{

namespace
{

constexpr const char* FontFile = "/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf";
// Multiplied by Scale() when the fonts are loaded: 38 pixels in a window whose scale is 2.
constexpr float FontSize = 19; // in a window 540 wide
constexpr float WindowWidth = 540;

/// What a text field understands.
const std::map<std::string_view, ImGuiKey> Keys = {{"Tab", ImGuiKey_Tab},
                                                   {"Left", ImGuiKey_LeftArrow},
                                                   {"Right", ImGuiKey_RightArrow},
                                                   {"Up", ImGuiKey_UpArrow},
                                                   {"Down", ImGuiKey_DownArrow},
                                                   {"PageUp", ImGuiKey_PageUp},
                                                   {"Home", ImGuiKey_Home},
                                                   {"PageDown", ImGuiKey_PageDown},
                                                   {"End", ImGuiKey_End},
                                                   {"Insert", ImGuiKey_Insert},
                                                   {"Backspace", ImGuiKey_Backspace},
                                                   {"Delete", ImGuiKey_Delete},
                                                   {"Space", ImGuiKey_Space},
                                                   {"Return", ImGuiKey_Enter},
                                                   {"Keypad Enter", ImGuiKey_Enter},
                                                   {"Escape", ImGuiKey_Escape},
                                                   {"A", ImGuiKey_A},
                                                   {"C", ImGuiKey_C},
                                                   {"V", ImGuiKey_V},
                                                   {"X", ImGuiKey_X},
                                                   {"Y", ImGuiKey_Y},
                                                   {"Z", ImGuiKey_Z}};

/// Where ImGui is told whether a key is down. Newer versions count their keys from 512 on, but have 512 places.
constexpr int PlaceOf(ImGuiKey key)
{
    // Tab gets place 0, and the left arrow, which follows it in ImGui's enum, place 1.
    return key - ImGuiKey_Tab;
}

/// The last one is for titles.
void LoadFonts(ImGuiIO& io, float size)
{
    // Pairs of first and last character, ended by 0. It is static because ImGui keeps the pointer
    // and reads it when it builds the fonts.
    static constexpr ImWchar ranges[] = {0x20, 0x17F, 0x2000, 0x206F, 0x20AC, 0x20AC, 0};
    // Without the file, ImGui takes its built-in font, which then serves for titles too.
    if (!std::filesystem::exists(FontFile)) return;
    for (const float share : {1.f, 1.3f})
        io.Fonts->AddFontFromFileTTF(FontFile, size * share, nullptr, ranges);
}

void SetStyle(float scale)
{
    ImGui::StyleColorsDark();
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowRounding = style.FrameRounding = style.GrabRounding = 4;
    style.FramePadding = {8, 6};
    style.ItemSpacing = {8, 7};
    style.ScrollbarSize = 18;
    style.TouchExtraPadding = {2, 2};
    // Comes last, since it multiplies the sizes set above: at a scale of 2, a rounding of 4
    // becomes 8.
    style.ScaleAllSizes(scale);
}

const char* ReadClipboard(void*)
{
    // ImGui gets a bare pointer, so the text has to outlive this call. The next call replaces it.
    static std::string text;
    text = Application::Current().Device().ClipboardText();
    return text.c_str();
}

void WriteClipboard(void*, const char* text)
{
    Application::Current().Device().SetClipboardText(text);
}

} // namespace

Overlay& Overlay::Current()
{
    return Application::Current().Shared<Overlay>();
}

Overlay::Overlay()
{
    Application& application = Application::Current();
    // Events reach the overlay here only for fingers that Feed has noted. A new Down forgets the
    // finger first, so that this touch is offered to the other handlers like any other.
    touches = application.OnWindowEvent(WindowLayer::DebugPanel, [this](const WindowEvent& event) {
        const auto* touch = std::get_if<TouchEvent>(&event);
        if (touch && touch->What == TouchEvent::Kind::Down) fingers.erase(touch->Finger); // nobody has seen it lift
        if (!touch || !fingers.contains(touch->Finger)) return false;
        Feed(event);
        return true;
    });
    // Without a picture, painters are still listed, but no frame calls them and the context stays
    // null.
    if (!application.Display().CanDraw()) return;
    (void)Graphics::Current(); // draws first
    step = application.On(FrameStep::Draw, [this] { DrawFrame(); });
}

Overlay::~Overlay()
{
    // Where nothing was ever drawn, there is no back end to shut down. Otherwise it goes before
    // the context it belongs to.
    if (!context) return;
    ImGui_ImplOpenGL3_Shutdown();
    ImGui::DestroyContext(context);
}

Subscription Overlay::Draw(WindowLayer layer, std::function<void()> painter)
{
    const auto added = std::make_shared<Painter>(layer, std::move(painter));
    // Keeps the list ordered from the highest layer value to the lowest: a 1 goes between a 2 and
    // a 0. Window events go through the layers the other way round, so what is drawn last hears
    // them first. Among equals, the newer one is drawn later.
    const auto place = std::ranges::find_if(*painters, [&](const auto& other) { return other->Layer < layer; });
    painters->insert(place, added);
    // The weak pointer lets a subscription end after the overlay has gone. The painter's own
    // pointer tells which entry to take out.
    return Subscription([painters = std::weak_ptr(painters), added] {
        if (const auto known = painters.lock()) std::erase(*known, added);
    });
}

float Overlay::Scale() const
{
    const Display& display = Application::Current().Display();
    // The height counts too, so that a wide window doesn't get huge letters: 1080 by 1920 gives
    // 1080 / 540 = 2, while 1920 by 1080 gives 756 / 540 = 1.4.
    return std::max(0.5f, std::min(static_cast<float>(display.Width()), 0.7f * static_cast<float>(display.Height())) /
                              WindowWidth);
}

void Overlay::Feed(const WindowEvent& event)
{
    events.push_back(event);
    const auto* touch = std::get_if<TouchEvent>(&event);
    if (!touch || touch->What == TouchEvent::Kind::Moved) return;
    if (touch->What == TouchEvent::Kind::Down)
        fingers.insert(touch->Finger);
    else
        fingers.erase(touch->Finger);
}

bool Overlay::HasPopup() const
{
    // Without painters no ImGui frame runs, and its last state would be out of date.
    return context && !painters->empty() && ImGui::IsPopupOpen(nullptr, ImGuiPopupFlags_AnyPopup);
}

bool Overlay::HasKeys() const
{
    return context && !painters->empty() && ImGui::GetIO().WantTextInput;
}

void Overlay::Start()
{
    context = ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    // Keeps ImGui from writing its window places to a file.
    io.IniFilename = nullptr;
    io.ConfigWindowsMoveFromTitleBarOnly = true;
    io.GetClipboardTextFn = &ReadClipboard;
    io.SetClipboardTextFn = &WriteClipboard;
    // Both Enter keys share one ImGuiKey and so one place: letting go of either counts as letting
    // go of both.
    for (const auto& [name, key] : Keys)
        io.KeyMap[key] = PlaceOf(key);
    LoadFonts(io, FontSize * Scale());
    SetStyle(Scale());
    ImGui_ImplOpenGL3_Init("#version 300 es");
}

/// Fingers and keys that are down now come up unheard.
void Overlay::Rest()
{
    events.clear();
    if (!context) return;
    ImGuiIO& io = ImGui::GetIO();
    // Otherwise a button held while the last painter went would still be pressed when the next one
    // comes. The fingers stay noted, so the rest of their touch doesn't reach the game.
    io.MouseDown[0] = false;
    std::ranges::fill(io.KeysDown, false);
}

void Overlay::DrawFrame()
{
    if (painters->empty()) return Rest();
    if (!context) Start();
    const Display& display = Application::Current().Display();
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {static_cast<float>(display.Width()), static_cast<float>(display.Height())};
    // ImGui wants a time above zero, but Application::Redraw begins a frame in which none passes.
    io.DeltaTime = std::max(static_cast<float>(Clock::Current().UnscaledDelta()), 1e-4f);
    // After DisplaySize, whose height turns the touches' y round, and before NewFrame, which reads
    // the state set here.
    TakeEvents();

    ImGui_ImplOpenGL3_NewFrame();
    ImGui::NewFrame();
    // The copied pointers keep a painter alive even if it ends its own subscription while it
    // paints. A failure is logged for each painter alone, and the others are still drawn.
    for (const auto& painter : auto(*painters)) // one may open or close another
        LogErrors([&] { painter->Paint(); });
    ImGui::ErrorCheckEndFrameRecover(nullptr); // closes what a painter that failed has left open
    ImGui::Render();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
    while (glGetError() != GL_NO_ERROR) // the back end asks for things that OpenGL ES doesn't know
        ;
}

/// One press or release a frame: ImGui looks at states, and wouldn't see a quick tap.
void Overlay::TakeEvents()
{
    ImGuiIO& io = ImGui::GetIO();
    const auto point = [&](float x, float y) { io.MousePos = {x, io.DisplaySize.y - y}; };
    // A Down and an Up that come together take two frames, and in the third the pointer leaves the
    // window.
    if (std::exchange(isLifted, false)) io.MousePos = {-FLT_MAX, -FLT_MAX}; // no button looks touched any more
    while (!events.empty())
    {
        const WindowEvent event = events.front();
        events.pop_front();
        // While one finger presses, events of others are dropped. While none does, any finger may
        // begin.
        if (const auto* touch = std::get_if<TouchEvent>(&event); touch && (!io.MouseDown[0] || touch->Finger == finger))
        {
            point(touch->X, touch->Y);
            // Moves don't use up the frame: the last one before a press or release wins.
            if (touch->What == TouchEvent::Kind::Moved) continue;
            finger = touch->Finger;
            io.MouseDown[0] = touch->What == TouchEvent::Kind::Down;
            isLifted = !io.MouseDown[0];
            return;
        }
        if (const auto* wheel = std::get_if<WheelEvent>(&event))
        {
            point(wheel->X, wheel->Y);
            io.MouseWheel += wheel->DeltaY;
        }
        if (const auto* text = std::get_if<TextEvent>(&event)) io.AddInputCharactersUTF8(text->Text.c_str());
        if (const auto* key = std::get_if<KeyEvent>(&event))
        {
            io.KeyCtrl = key->Control;
            io.KeyShift = key->Shift;
            io.KeyAlt = key->Alt;
            const auto known = Keys.find(key->Key);
            // A key that isn't listed still sets Ctrl, Shift and Alt, but doesn't end the frame's
            // share of events.
            if (known == Keys.end()) continue;
            io.KeysDown[PlaceOf(known->second)] = key->IsDown;
            return;
        }
    }
}

} // namespace Engine
