#pragma once

#include "engine/core/Log.h"

#include <deque>
#include <mutex>
#include <string>

namespace Engine
{

/// The latest entries of the log, for the panel's tab.
class DebugLogTab
{
public:
    DebugLogTab();

    void Draw();

private:
    bool IsWanted(const LogEntry& entry) const;

    std::mutex mutex; // entries come from all threads
    std::deque<LogEntry> entries;
    LogLevel least = LogLevel::Info;
    std::string filter;
    Subscription sink;
};

/// What ProfileScope has measured.
void DrawProfileTab();

/// What each camera's last picture took, and the memory of native buffers.
void DrawDrawingTab();

} // namespace Engine
