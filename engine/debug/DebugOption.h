#pragma once

#include "engine/data/TypeInfo.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

/// One line of the debug panel: a value that is shown and perhaps edited, or an action. Values travel as text: "True",
/// "0.5", the name of an enum value or of a chosen item, and lists and records as JSON.
struct DebugOption
{
    std::string Path;                            // "Inventory/SoftCurrency"
    const TypeInfo* Type = nullptr;              // of the value; null for an action
    std::function<std::string()> Read;           // null for an action
    std::function<void(std::string_view)> Write; // null when it can only be read
    std::function<void()> Run;                   // null for a value
    std::vector<std::string> Items = {};         // of a choice
    std::string Fault = {};                      // why it failed the last time

    std::string_view Category() const { return std::string_view(Path).substr(0, Path.find('/')); }

    std::string_view Name() const { return std::string_view(Path).substr(Path.find('/') + 1); }
};

std::string ToDebugText(const TypeInfo& type, const void* value);

/// Throws when the text is no such value, which then stays as it was.
void ReadDebugText(std::string_view text, const TypeInfo& type, void* value);

} // namespace Engine
