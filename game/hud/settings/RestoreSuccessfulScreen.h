/*
 * Declares a popup whose view model offers a single command, Close, and holds the frame by
 * reference, so the frame must outlive it.
 */
#pragma once

#include "engine/ui/UIFrame.h"
#include "game/common/UsingEngine.h"

namespace KV
{

class RestoreSuccessfulScreenViewModel : public ViewModel
{
public:
    explicit RestoreSuccessfulScreenViewModel(UIFrame& uiFrame) : uiFrame(uiFrame) {}

    Command<> Close;

protected:
    void OnEnabled() override;

private:
    UIFrame& uiFrame;

    BOOST_DESCRIBE_CLASS(RestoreSuccessfulScreenViewModel, (ViewModel), (Close), (), ())
};

/// Confirms that purchases of earlier installations are back.
class RestoreSuccessfulScreen : public Popup<RestoreSuccessfulScreenViewModel>
{};

} // namespace KV
