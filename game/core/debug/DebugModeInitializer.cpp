/*
 * Counts calls down and then switches on the trigger of the debug panel.
 */
#include "game/core/debug/DebugModeInitializer.h"

#include "engine/core/Log.h"
#include "engine/debug/DebugPanel.h"

using namespace Engine;

namespace KV
{

void DebugModeInitializer::Activate()
{
    bool& isEnabled = DebugPanel::Current().TriggerEnabled;
    if (isEnabled) return Log::Error("Developer mode activated");
    // Starting from 20, the nineteenth call leaves 1 and the twentieth reaches 0, which enables
    // it.
    isEnabled = --attemptsToActivate < 1;
}

} // namespace KV
