#pragma once

#include "engine/debug/SystemDialogs.h"

namespace Engine
{

/// Draws the dialog over everything else, and gives the entry of the button that is being pressed, or nothing.
std::string DrawSystemDialog(const SystemDialog& dialog, double shownSeconds);

/// A strip at the lower edge of the window.
void DrawSystemBanner(const std::string& text, float height);

} // namespace Engine
