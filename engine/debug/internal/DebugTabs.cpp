#include "engine/debug/internal/DebugTabs.h"

#include "engine/core/Ease.h"
#include "engine/core/ProfileScope.h"
#include "engine/core/Text.h"
#include "engine/data/TypeOf.h"
#include "engine/host/Application.h"
#include "engine/jobs/NativeMemory.h"
#include "engine/render/Graphics.h"

#include <cmath>
#include <imgui.h>
#include <imgui_stdlib.h>

namespace Engine
{

namespace
{

constexpr std::size_t MostEntries = 2000;

ImVec4 ColorOf(LogLevel level)
{
    if (level >= LogLevel::Error) return {1, 0.45f, 0.4f, 1};
    return level == LogLevel::Warning ? ImVec4(1, 0.85f, 0.4f, 1) : ImVec4(0.85f, 0.85f, 0.85f, 1);
}

/// In a box of the given size, with room for what swings over.
void DrawEase(Ease ease, const std::string& name, ImVec2 size, float time)
{
    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const auto place = [&](float share) {
        const float value = Evaluate(ease, share);
        return ImVec2(corner.x + share * size.x, corner.y + size.y * (0.8f - 0.6f * value));
    };
    constexpr int steps = 60;
    ImVec2 curve[steps + 1];
    for (int i = 0; i <= steps; i++)
        curve[i] = place(static_cast<float>(i) / steps);
    ImDrawList& drawing = *ImGui::GetWindowDrawList();
    drawing.AddRectFilled(corner, {corner.x + size.x, corner.y + size.y}, IM_COL32(30, 34, 42, 255));
    drawing.AddPolyline(curve, steps + 1, IM_COL32(120, 200, 255, 255), 0, size.y * 0.03f);
    drawing.AddCircleFilled(place(time), size.y * 0.05f, IM_COL32(255, 190, 60, 255));
    drawing.AddText({corner.x + 4, corner.y + 2}, IM_COL32(230, 230, 230, 255), name.c_str());
    ImGui::Dummy(size);
}

} // namespace

DebugLogTab::DebugLogTab()
    : sink(Log::AddSink([this](const LogEntry& entry) {
          const std::scoped_lock lock(mutex);
          entries.push_back(entry);
          if (entries.size() > MostEntries) entries.pop_front();
      }))
{}

bool DebugLogTab::IsWanted(const LogEntry& entry) const
{
    return entry.Level >= least && (filter.empty() || ToLower(entry.Text).find(ToLower(filter)) != std::string::npos);
}

void DebugLogTab::Draw()
{
    const std::scoped_lock lock(mutex);
    constexpr const char* levels[] = {"All", "Warnings", "Errors"};
    int level = static_cast<int>(least);
    ImGui::SetNextItemWidth(ImGui::GetFontSize() * 6);
    if (ImGui::Combo("##level", &level, levels, 3)) least = static_cast<LogLevel>(level);
    ImGui::SameLine();
    ImGui::SetNextItemWidth(-ImGui::GetFontSize() * 4);
    ImGui::InputTextWithHint("##filter", "Filter", &filter);
    ImGui::SameLine();
    if (ImGui::Button("Copy"))
    {
        std::string text;
        for (const LogEntry& entry : entries)
            if (IsWanted(entry)) text += entry.Text + "\n";
        ImGui::SetClipboardText(text.c_str());
    }
    ImGui::BeginChild("entries");
    for (const LogEntry& entry : entries)
    {
        if (!IsWanted(entry)) continue;
        ImGui::PushStyleColor(ImGuiCol_Text, ColorOf(entry.Level));
        ImGui::TextWrapped("%s", entry.Text.c_str());
        ImGui::PopStyleColor();
    }
    if (ImGui::GetScrollY() >= ImGui::GetScrollMaxY()) ImGui::SetScrollHereY(1);
    ImGui::EndChild();
}

void DrawProfileTab()
{
    if (ImGui::Button("Clear")) ClearProfile();
    constexpr ImGuiTableFlags flags = ImGuiTableFlags_RowBg | ImGuiTableFlags_ScrollY;
    if (!ImGui::BeginTable("profile", 4, flags)) return;
    ImGui::TableSetupColumn("Section", ImGuiTableColumnFlags_WidthStretch);
    for (const char* column : {"Count", "Average ms", "Worst ms"})
        ImGui::TableSetupColumn(column, ImGuiTableColumnFlags_WidthFixed);
    ImGui::TableSetupScrollFreeze(0, 1);
    ImGui::TableHeadersRow();
    for (const ProfileTimes& times : ReadProfile())
    {
        ImGui::TableNextColumn();
        ImGui::TextWrapped("%s", times.Name.c_str());
        ImGui::TableNextColumn();
        ImGui::Text("%lld", static_cast<long long>(times.Count));
        ImGui::TableNextColumn();
        ImGui::Text("%.3f", times.Average * 1000);
        ImGui::TableNextColumn();
        ImGui::Text("%.3f", times.Worst * 1000);
    }
    ImGui::EndTable();
}

void DrawDrawingTab()
{
    ImGui::Text("Native buffers: %lld, %.1f MB", static_cast<long long>(NativeMemory::LiveBlocks()),
                static_cast<double>(NativeMemory::LiveBytes()) / 1e6);
    if (!ImGui::BeginTable("cameras", 5, ImGuiTableFlags_RowBg)) return;
    ImGui::TableSetupColumn("Camera", ImGuiTableColumnFlags_WidthStretch);
    for (const char* column : {"Visible", "Culled", "Draws", "Triangles"})
        ImGui::TableSetupColumn(column, ImGuiTableColumnFlags_WidthFixed);
    ImGui::TableHeadersRow();
    for (const CameraStatistics& camera : Graphics::Current().Statistics())
    {
        ImGui::TableNextColumn();
        ImGui::TextWrapped("%s", camera.Camera.c_str());
        for (const int number : {camera.Visible, camera.Culled, camera.Draws, camera.Triangles})
        {
            ImGui::TableNextColumn();
            ImGui::Text("%d", number);
        }
    }
    ImGui::EndTable();
}

void DrawEasesTab()
{
    constexpr int columns = 4;
    constexpr double seconds = 1.5;
    const float gap = ImGui::GetStyle().ItemSpacing.x;
    const float width = (ImGui::GetContentRegionAvail().x - gap * (columns - 1)) / columns;
    const double now = Clock::Current().UnscaledNow() / seconds;
    int place = 0;
    for (const EnumValue& known : TypeOf<Ease>().Values())
    {
        const auto ease = static_cast<Ease>(known.Value);
        if (ease == Ease::Custom) continue;
        if (place++ % columns > 0) ImGui::SameLine();
        DrawEase(ease, std::string(known.Name), {width, width * 0.8f}, static_cast<float>(now - std::floor(now)));
    }
}

} // namespace Engine
