#pragma once

#include "engine/core/Subscription.h"
#include "engine/host/Application.h"

#include <deque>
#include <functional>
#include <set>
#include <vector>

struct ImGuiContext;

namespace Engine
{

/// Draws over the finished frame whatever is no part of the game: the debug panel and system dialogs. Costs nothing
/// while there is nothing to draw.
class Overlay
{
public:
    static Overlay& Current();

    Overlay();
    ~Overlay();
    Overlay(const Overlay&) = delete;
    Overlay& operator=(const Overlay&) = delete;

    /// Called in each frame, inside ImGui's, until the subscription goes. Higher layers are drawn later. Without a
    /// picture, nobody is called.
    Subscription Draw(WindowLayer layer, std::function<void()> painter);

    /// For what is drawn. Whoever receives an event from the window passes it on. What a finger does after it has come
    /// down here arrives by itself, until it lifts.
    void Feed(const WindowEvent& event);

    /// Whether the last frame had an open list, which may lie anywhere, or a text to type.
    bool HasPopup() const;
    bool HasKeys() const;

    /// How many pixels one of the panel's is: it is made for a window 540 wide.
    float Scale() const;

private:
    struct Painter
    {
        WindowLayer Layer;
        std::function<void()> Paint;
    };

    using Painters = std::vector<std::shared_ptr<Painter>>;

    void DrawFrame();
    void Start();
    void Rest();
    void TakeEvents();

    std::shared_ptr<Painters> painters = std::make_shared<Painters>(); // their subscriptions may live longer
    std::deque<WindowEvent> events;
    std::set<int> fingers;           // that are down here
    int finger = 0;                  // the one that presses, while others rest
    bool isLifted = false;           // in the last frame
    ImGuiContext* context = nullptr; // made for the first frame
    Subscription step, touches;
};

} // namespace Engine
