#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/hud/IViewFactory.h"

namespace KV
{

/// Ends when the popup is gone, and at once when it is up already.
class OpenNoInternetPopupCommand : public IAsyncCommand
{
public:
    OpenNoInternetPopupCommand(UIFrame& uiFrame, IViewFactory& viewFactory) : uiFrame(uiFrame), viewFactory(viewFactory)
    {}

    Task<> ExecuteAsync() override;

private:
    UIFrame& uiFrame;
    IViewFactory& viewFactory;
};

} // namespace KV
