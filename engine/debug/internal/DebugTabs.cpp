/*
 * Draws three tabs with ImGui: the log, the measured times and the cameras' numbers. DebugLogTab
 * gathers entries through a sink from the moment it is made, and filters them anew whenever it
 * draws or copies. The two functions keep nothing themselves: they read the current numbers on
 * each call.
 */
#include "engine/debug/internal/DebugTabs.h"

#include "engine/core/ProfileScope.h"
#include "engine/core/Text.h"
#include "engine/jobs/NativeMemory.h"
#include "engine/render/Graphics.h"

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

} // namespace

// The subscription is the last member in the header: the mutex and the list exist before the first
// entry can come, and the sink goes before they do.
DebugLogTab::DebugLogTab()
    : sink(Log::AddSink([this](const LogEntry& entry) {
          const std::scoped_lock lock(mutex);
          entries.push_back({entry.Level, entry.PlainText(), entry.Context});
          // Entry 2001 pushes out the oldest one, so the list can't grow without end.
          if (entries.size() > MostEntries) entries.pop_front();
      }))
{}

bool DebugLogTab::IsWanted(const LogEntry& entry) const
{
    // Upper and lower case don't matter: "net" finds "Network". An empty filter lets all texts
    // through, but the level still counts.
    return entry.Level >= least && (filter.empty() || ToLower(entry.Text).find(ToLower(filter)) != std::string::npos);
}

void DebugLogTab::Draw()
{
    // Held for the whole drawing, since the sink changes the list from other threads. Nothing
    // below should log: the sink takes this mutex too.
    const std::scoped_lock lock(mutex);
    constexpr const char* levels[] = {"All", "Warnings", "Errors"};
    int level = static_cast<int>(least);
    ImGui::SetNextItemWidth(ImGui::GetFontSize() * 6);
    // The place in the list becomes the level, so the names above have to follow the order of
    // LogLevel's values.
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
    // Follows new entries only while the view stands at its end. Whoever has scrolled up stays
    // there.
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
        // After the fourth column, this begins the next row by itself.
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
        // In the order of the headings above.
        for (const int number : {camera.Visible, camera.Culled, camera.Draws, camera.Triangles})
        {
            ImGui::TableNextColumn();
            ImGui::Text("%d", number);
        }
    }
    ImGui::EndTable();
}

} // namespace Engine
