/*
 * Draws the debug panel with ImGui, anew each frame: the code field while the panel is locked,
 * otherwise a tab for each page name and the panel's own tabs. Values are read as their lines are
 * drawn. Nothing is changed on the spot: edits, clicks and closing are posted to the current
 * DebugPanel, because they may remove options, pages or this view while it is still walking
 * through them. Between frames it remembers little more than the page it still has to open, the
 * code being typed and the text being edited.
 */
#include "engine/debug/internal/DebugPanelView.h"

#include "engine/async/Waits.h"
#include "engine/core/Log.h"
#include "engine/debug/DebugPage.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/internal/DebugTabs.h"
#include "engine/debug/internal/Overlay.h"
#include "engine/host/Application.h"

#include <algorithm>
#include <imgui.h>
#include <imgui_stdlib.h>

namespace Engine
{

namespace
{
constexpr float HeightShare = 0.7f; // of the window
}

DebugPanelView::DebugPanelView(DebugPanel& panel) : panel(panel), wantedPage(panel.page)
{
    drawing = Overlay::Current().Draw(WindowLayer::DebugPanel, [this] { Draw(); });
}

// Here y counts from the lower edge, while ImGui counts from the upper one, where the panel hangs.
// In a window 1000 high it covers y from 300 up. It takes the whole width, so x doesn't matter.
bool DebugPanelView::Contains(float, float y) const
{
    return y >= (1 - HeightShare) * static_cast<float>(Application::Current().Display().Height());
}

void DebugPanelView::Draw()
{
    const ImVec2 size = ImGui::GetIO().DisplaySize;
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize({size.x, size.y * HeightShare});
    ImGui::SetNextWindowBgAlpha(0.93f);
    constexpr ImGuiWindowFlags flags =
        ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoCollapse;
    bool isOpen = true;
    if (ImGui::Begin("Debug panel", &isOpen, flags)) panel.isUnlocked ? DrawPages() : DrawCode();
    // ImGui wants End after each Begin, even when Begin says there is nothing to draw.
    ImGui::End();

    // Hide destroys this view, so it can't be called from its own Draw.
    if (!isOpen) Post([] { DebugPanel::Current().Hide(); });
}

void DebugPanelView::DrawCode()
{
    ImGui::TextUnformatted("Access code");
    constexpr ImGuiInputTextFlags flags = ImGuiInputTextFlags_Password | ImGuiInputTextFlags_EnterReturnsTrue;
    const bool isEntered = ImGui::InputText("##code", &code, flags);
    ImGui::SameLine();
    // The button comes first in the condition, so it is drawn in the frame in which Enter is
    // pressed, too.
    if (!ImGui::Button("Open") && !isEntered) return;
    // The field is emptied whether the code is right or not. After a right one the next frame
    // shows the pages.
    panel.isUnlocked = panel.lock.Try(std::exchange(code, {}));
    // That was the wrong code that shut the lock. The panel goes away, and the trigger won't bring
    // it back before the wait is over.
    if (!panel.isUnlocked && !panel.lock.CanTry()) Post([] { DebugPanel::Current().Hide(); });
}

void DebugPanelView::DrawPages()
{
    constexpr ImGuiTabBarFlags flags = ImGuiTabBarFlags_FittingPolicyScroll | ImGuiTabBarFlags_TabListPopupButton;
    if (!ImGui::BeginTabBar("pages", flags)) return;
    // Pages that share a name get one tab, placed where the first of them stands in the list.
    std::vector<std::string> names;
    for (const DebugPage* page : panel.pages)
        if (!page->Name().empty() && std::ranges::find(names, page->Name()) == names.end())
            names.push_back(page->Name());
    const auto tab = [&](const std::string& name, auto draw) {
        const bool isWanted = wantedPage == name;
        if (!ImGui::BeginTabItem(name.c_str(), nullptr, isWanted ? ImGuiTabItemFlags_SetSelected : 0)) return;
        if (isWanted) wantedPage.clear();
        // ImGui may still show another tab while the wanted one is being selected, or its page may
        // not exist yet. Until it opens, the tab on show must not replace the page to remember.
        if (wantedPage.empty()) panel.page = name;
        ImGui::BeginChild(name.c_str());
        draw();
        ImGui::EndChild();
        ImGui::EndTabItem();
    };
    for (const std::string& name : names)
        tab(name, [&] { DrawPage(name); });
    tab("Log", [&] { panel.log->Draw(); });
    tab("Profile", &DrawProfileTab);
    tab("Drawing", &DrawDrawingTab);
    ImGui::EndTabBar();
}

void DebugPanelView::DrawPage(const std::string& name)
{
    // Views into the paths and pointers to the options, good only while no page changes, so they
    // are gathered again each frame.
    std::vector<std::string_view> categories;
    std::vector<DebugOption*> options;
    for (DebugPage* page : panel.pages)
        if (page->Name() == name)
            for (DebugOption& option : page->Options())
            {
                options.push_back(&option);
                if (std::ranges::find(categories, option.Category()) == categories.end())
                    categories.push_back(option.Category());
            }
    for (const std::string_view category : categories)
    {
        const std::string header = std::string(category) + "##category"; // it may be empty
        if (!ImGui::CollapsingHeader(header.c_str(), ImGuiTreeNodeFlags_DefaultOpen)) continue;
        for (DebugOption* option : options)
            if (option->Category() == category) DrawOption(*option);
    }
}

void DebugPanelView::DrawOption(DebugOption& option)
{
    const float height = ImGui::GetFrameHeight();
    // A line scrolled out of sight leaves a gap of one row, which keeps the scroll bar right and
    // spares its getter.
    if (!ImGui::IsRectVisible({1, height})) return ImGui::Dummy({1, height});
    const std::string name(option.Name());
    // All value fields are labelled "##value"; the path tells them apart for ImGui.
    ImGui::PushID(option.Path.c_str());
    if (option.Run)
    {
        if (ImGui::Button(name.c_str(), {-1, 0})) Post([path = option.Path] { DebugPanel::Current().Try(path, {}); });
    }
    else
    {
        ImGui::AlignTextToFramePadding();
        ImGui::TextUnformatted(name.c_str());
        const float nameEnd = ImGui::GetItemRectSize().x + ImGui::GetStyle().ItemSpacing.x;
        // Values begin at 52 percent of the width, or behind the name if it is longer: of 400
        // pixels that is 208, but 248 after a name that ends there.
        ImGui::SameLine(std::max(ImGui::GetContentRegionAvail().x * 0.52f, nameEnd));
        ImGui::SetNextItemWidth(-1);
        DrawValue(option);
    }
    if (!option.Fault.empty())
    {
        ImGui::PushStyleColor(ImGuiCol_Text, {1, 0.45f, 0.4f, 1});
        // Passed through "%s" because a percent sign in the message would otherwise be taken for a
        // format.
        ImGui::TextWrapped("%s", option.Fault.c_str());
        ImGui::PopStyleColor();
    }
    ImGui::PopID();
}

void DebugPanelView::DrawValue(DebugOption& option)
{
    std::string value;
    try
    {
        value = option.Read();
    }
    catch (const std::exception& error)
    {
        // The getter is called again in the next frame, so a failure is logged only when no fault
        // is marked yet.
        if (option.Fault.empty()) Log::Exception(std::current_exception());
        option.Fault = error.what();
        return ImGui::NewLine();
    }
    if (!option.Write)
    {
        ImGui::TextWrapped("%s", value.c_str());
        return;
    }
    bool isChanged = false;
    if (option.Type->Kind() == TypeKind::Bool)
    {
        bool isOn = value == "True";
        isChanged = ImGui::Checkbox("##value", &isOn);
        value = isOn ? "True" : "False";
    }
    else if (!option.Items.empty() || option.Type->Kind() == TypeKind::Enum)
        isChanged = DrawChoice(option, value);
    else
        isChanged = DrawText(option, value);
    // Path and value are copied, since the option may be gone when the post runs.
    if (isChanged) Post([path = option.Path, value] { DebugPanel::Current().Try(path, value); });
}

bool DebugPanelView::DrawChoice(const DebugOption& option, std::string& value)
{
    std::vector<std::string> items = option.Items;
    if (items.empty())
        for (const EnumValue& known : option.Type->Values())
            items.emplace_back(known.Name);
    bool isChanged = false;
    // EndCombo may follow only when this is true, that is, while the list is open.
    if (!ImGui::BeginCombo("##value", value.c_str())) return false;
    // A copy, because choosing an item overwrites the value while the loop still compares with it.
    const std::string present = value;
    for (const std::string& item : items)
        if (ImGui::Selectable(item.c_str(), item == present))
        {
            value = item;
            isChanged = true;
        }
    ImGui::EndCombo();
    return isChanged;
}

/// True once the edit is finished, not with each key.
bool DebugPanelView::DrawText(const DebugOption& option, std::string& value)
{
    // The value comes in freshly read each frame, so the text under way is put back in its place.
    // One path is enough, as ImGui has one active field at a time.
    const bool wasEdited = edited == option.Path;
    if (wasEdited) value = editedText;
    ImGui::InputText("##value", &value, ImGuiInputTextFlags_AutoSelectAll);
    if (ImGui::IsItemActive())
    {
        edited = option.Path;
        editedText = value;
    }
    else if (wasEdited)
        edited.clear();
    // When 10 is overwritten with 250, the frames in between keep "2", "25" and "250" here, and
    // only leaving the field sends "250" to the setter.
    return ImGui::IsItemDeactivatedAfterEdit();
}

} // namespace Engine
