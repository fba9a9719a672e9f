/*
 * Hides the popup on Close, but only if the frame finds it and it is the current screen.
 */
#include "game/hud/settings/RestoreSuccessfulScreen.h"

#include "engine/async/Combine.h"

namespace KV
{

void RestoreSuccessfulScreenViewModel::OnEnabled()
{
    WhileEnabled(Close.Subscribe([this] {
        auto* const screen = uiFrame.Find<RestoreSuccessfulScreen>();
        if (screen && uiFrame.Current() == screen) Forget(uiFrame.Hide(*screen), this);
    }));
}

} // namespace KV
