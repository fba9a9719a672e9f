#pragma once

#include "engine/core/Subscription.h"
#include "engine/debug/DebugOption.h"

#include <string>

namespace Engine
{

class DebugPanel;

/// The open panel on the screen: above, so that the game below stays in sight. What somebody decides there happens at
/// the start of the next frame.
class DebugPanelView
{
public:
    explicit DebugPanelView(DebugPanel& panel);

    /// In pixels from the bottom left.
    bool Contains(float x, float y) const;

private:
    void Draw();
    void DrawCode();
    void DrawPages();
    void DrawPage(const std::string& name);
    void DrawOption(DebugOption& option);
    void DrawValue(DebugOption& option);
    bool DrawChoice(const DebugOption& option, std::string& value);
    bool DrawText(const DebugOption& option, std::string& value);

    DebugPanel& panel;
    std::string code;
    std::string edited, editedText; // the path of the line in which somebody types, and what stands there
    std::string wantedPage;
    Subscription drawing;
};

} // namespace Engine
