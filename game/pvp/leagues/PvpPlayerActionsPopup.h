/*
 * Holds the choice made in the popup beside a player's row: either command hides the popup, and
 * its opener can then ask the view model whether a report was wanted.
 */
#pragma once

#include "engine/ui/UIView.h"
#include "game/hud/widgets/Placement.h"

namespace KV
{

/// What one can do about another player, beside his row.
class PvpPlayerActionsPopupViewModel : public ViewModel
{
public:
    PvpPlayerActionsPopupViewModel(const ScreenAnchor& anchor, UIFrame& uiFrame) : Anchor(anchor), uiFrame(uiFrame) {}

    Observable<ScreenAnchor> Anchor;
    Command<> Report, Close;

    // Stays false when the popup is closed without a report; the answer is set before hiding
    // starts.
    bool IsReportRequested() const { return isReportRequested; }

protected:
    void OnEnabled() override;

private:
    void Leave(bool reports);

    UIFrame& uiFrame;
    bool isReportRequested = false;

    BOOST_DESCRIBE_CLASS(PvpPlayerActionsPopupViewModel, (ViewModel), (Anchor, Report, Close), (), ())
};

class PvpPlayerActionsPopup : public Popup<PvpPlayerActionsPopupViewModel>
{};

/// Thanks for a moment.
class PvpReportSentPopup : public Popup<ViewModel>
{
public:
    float autoCloseDelay = 1.5f; // seconds

private:
    BOOST_DESCRIBE_CLASS(PvpReportSentPopup, (UIView), (autoCloseDelay), (), ())
};

} // namespace KV
