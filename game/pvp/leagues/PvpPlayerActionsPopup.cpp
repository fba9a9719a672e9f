/*
 * Closes the popup on either command and remembers which one it was.
 */
#include "game/pvp/leagues/PvpPlayerActionsPopup.h"

#include "engine/async/Combine.h"
#include "engine/ui/UIFrame.h"

namespace KV
{

void PvpPlayerActionsPopupViewModel::OnEnabled()
{
    WhileEnabled(Report.Subscribe([this] { Leave(true); }));
    WhileEnabled(Close.Subscribe([this] { Leave(false); }));
}

void PvpPlayerActionsPopupViewModel::Leave(bool reports)
{
    auto* popup = dynamic_cast<PvpPlayerActionsPopup*>(uiFrame.Current());
    // Ignores taps while the frame isn't interactable or another view is current, so a second tap
    // can't change the answer or hide the popup again.
    if (!uiFrame.IsInteractable.Value() || !popup || popup->GetViewModel().get() != this) return;
    isReportRequested = reports;
    Forget(uiFrame.Hide(*popup), this);
}

} // namespace KV
