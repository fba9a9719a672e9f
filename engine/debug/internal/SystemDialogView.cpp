/*
 * Draws system dialogs and the banner as ImGui windows that look like the device's own. Both entry
 * points hold a DeviceLook while they draw, which pushes colors and padding and takes them back at
 * the end. They keep no state: the caller draws them anew in each frame, says how long a dialog
 * has been shown, and gets the pressed button's entry back.
 */
#include "engine/debug/internal/SystemDialogView.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <imgui.h>

namespace Engine
{

namespace
{

/// No keys walk through it: ImGui would hold a tap in the frame after it has appeared for a key's, and drop it.
constexpr ImGuiWindowFlags Fixed =
    ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoNav;

/// White and plain, as the device would draw it: nobody takes it for a part of the game.
class DeviceLook
{
public:
    // Made before the first window begins and gone after the last one ends, so that each push has
    // its pop, even when drawing throws.
    DeviceLook()
    {
        for (const auto& [which, color] : Colors)
            ImGui::PushStyleColor(which, color);
        ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {ImGui::GetFontSize(), ImGui::GetFontSize()});
    }

    ~DeviceLook()
    {
        ImGui::PopStyleVar();
        // Counts the table itself, so a color added there needs no change here.
        ImGui::PopStyleColor(std::size(Colors));
    }

    DeviceLook(const DeviceLook&) = delete;
    DeviceLook& operator=(const DeviceLook&) = delete;

private:
    // PlotHistogram fills the countdown's bar. Text is dark here; DrawButtons makes it white on
    // the blue buttons.
    static inline const std::pair<ImGuiCol, ImVec4> Colors[] = {
        {ImGuiCol_WindowBg, {0.97f, 0.97f, 0.98f, 1}},    {ImGuiCol_Text, {0.12f, 0.13f, 0.16f, 1}},
        {ImGuiCol_Border, {0.6f, 0.6f, 0.65f, 1}},        {ImGuiCol_Button, {0.16f, 0.42f, 0.86f, 1}},
        {ImGuiCol_ButtonHovered, {0.2f, 0.5f, 0.95f, 1}}, {ImGuiCol_ButtonActive, {0.1f, 0.32f, 0.7f, 1}},
        {ImGuiCol_FrameBg, {0.88f, 0.89f, 0.91f, 1}},     {ImGuiCol_PlotHistogram, {0.65f, 0.77f, 0.96f, 1}}};
};

void DrawShade()
{
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
    ImGui::PushStyleColor(ImGuiCol_WindowBg, {0, 0, 0, 0.6f});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 0.f);
    // Takes input as well, so that a touch beside the dialog lands on the shade and not on an
    // ImGui window behind it.
    ImGui::Begin("##shade", nullptr, Fixed);
    ImGui::End();
    ImGui::PopStyleVar();
    ImGui::PopStyleColor();
}

void DrawTitle(const std::string& title)
{
    // Overlay loads the larger title font last. If only one font is there, titles look like the
    // other text.
    ImGui::PushFont(ImGui::GetIO().Fonts->Fonts.back());
    ImGui::TextWrapped("%s", title.c_str());
    ImGui::PopFont();
    ImGui::Spacing();
}

/// A bar that runs empty, with the seconds that are left.
void DrawCountdown(double seconds, double left)
{
    ImGui::Spacing();
    // Rounded up, so that 4.2 seconds count as 5 and zero appears only when the time is over. A
    // dialog drawn late shows no negative number.
    const std::string text = fmt::format("{}", std::ceil(std::max(0.0, left)));
    // With 3 of 10 seconds left, the bar is 0.3 full. The caller makes sure that seconds is above
    // zero. A width of -1 reaches to the right edge.
    ImGui::ProgressBar(static_cast<float>(left / seconds), {-1, 0}, text.c_str());
}

/// Side by side where they fit, else one below the other.
std::string DrawButtons(const std::vector<LocalizedString>& buttons)
{
    std::string pressed;
    const ImGuiStyle& style = ImGui::GetStyle();
    const float room = ImGui::GetContentRegionAvail().x, count = static_cast<float>(buttons.size());
    // Equal shares of what the gaps leave: 400 pixels with three buttons and gaps of 8 give (400 -
    // 16) / 3 = 128 each. One text too wide for its share puts all buttons below each other, each
    // over the full width.
    float width = (room - style.ItemSpacing.x * (count - 1)) / count;
    const bool isRow = std::ranges::all_of(buttons, [&](const LocalizedString& button) {
        return ImGui::CalcTextSize(button.ToText().c_str()).x + 2 * style.FramePadding.x <= width;
    });
    if (!isRow) width = room;
    ImGui::PushStyleColor(ImGuiCol_Text, {1, 1, 1, 1});
    for (const LocalizedString& button : buttons)
    {
        if (isRow && &button != &buttons.front()) ImGui::SameLine();
        // ImGui shows only what stands before "##" but tells buttons apart by the whole label, so
        // the entries of one dialog have to differ.
        const std::string label = button.ToText() + "##" + button.Entry; // texts may be empty or alike
        if (ImGui::Button(label.c_str(), {width, ImGui::GetFontSize() * 2.2f})) pressed = button.Entry;
    }
    ImGui::PopStyleColor();
    return pressed;
}

} // namespace

std::string DrawSystemDialog(const SystemDialog& dialog, double shownSeconds)
{
    const DeviceLook look;
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    if (!dialog.IsFullScreen) DrawShade();
    ImGui::SetNextWindowPos({screen.x / 2, screen.y / 2}, 0, {0.5f, 0.5f});
    // The height limits the width in a wide window: 1920 by 1080 gives 648, and 1080 by 1920 gives
    // about 950. The height of 0 below lets the dialog grow with its content.
    const float width = std::min(screen.x * 0.88f, screen.y * 0.6f);
    ImGui::SetNextWindowSize(dialog.IsFullScreen ? screen : ImVec2(width, 0));
    // In each frame, since a touch on the shade would otherwise bring the shade to the front.
    ImGui::SetNextWindowFocus();
    // ImGui reads the rounding when the window begins, so it can be popped right after.
    ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, dialog.IsFullScreen ? 0 : ImGui::GetFontSize() * 0.5f);
    ImGui::Begin(dialog.IsFullScreen ? "##full" : "##dialog", nullptr, Fixed);
    ImGui::PopStyleVar();
    if (dialog.IsFullScreen) ImGui::SetCursorPosY(screen.y * 0.3f);
    DrawTitle(dialog.Title.ToText());
    ImGui::TextWrapped("%s", dialog.Text.ToText().c_str());
    ImGui::Spacing();
    // Only shows the time. When it runs out, nothing counts as pressed here.
    if (dialog.Seconds > 0) DrawCountdown(dialog.Seconds, dialog.Seconds - shownSeconds);
    ImGui::Spacing();
    const std::string pressed = DrawButtons(dialog.Buttons);
    ImGui::End();
    return pressed;
}

void DrawSystemBanner(const std::string& text, float height)
{
    const DeviceLook look;
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    ImGui::SetNextWindowPos({0, screen.y - height});
    ImGui::SetNextWindowSize({screen.x, height});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 0.f);
    // Without inputs, touches go through the strip to what lies below.
    ImGui::Begin("##banner", nullptr, Fixed | ImGuiWindowFlags_NoInputs);
    const ImVec2 size = ImGui::CalcTextSize(text.c_str());
    ImGui::SetCursorPos({(screen.x - size.x) / 2, (height - size.y) / 2});
    ImGui::TextUnformatted(text.c_str());
    ImGui::End();
    ImGui::PopStyleVar();
}

} // namespace Engine
