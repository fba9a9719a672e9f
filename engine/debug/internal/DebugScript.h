#pragma once

#include "engine/async/Task.h"

#include <string>

namespace Engine
{

/// Carries out the steps of the setting "run", one after the other: see DebugPanel.
Task<> RunDebugScript(std::string script);

} // namespace Engine
