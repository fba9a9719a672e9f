#pragma once

#include "engine/inject/Scope.h"
#include "game/core/commands/ICommand.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

/// Shows a screen with a new view model, unless it is the current window already. The screen is made when it is first
/// asked for.
template <class Screen, class Model>
class OpenScreenCommand : public IAsyncCommand
{
public:
    OpenScreenCommand(Scope& scope, UIFrame& uiFrame, IViewFactory& viewFactory)
        : scope(scope), uiFrame(uiFrame), viewFactory(viewFactory)
    {}

    Task<> ExecuteAsync() override
    {
        UIView& screen = FindOrCreate<Screen>(uiFrame, viewFactory);
        if (uiFrame.Current() != &screen) co_await uiFrame.Show(screen, scope.Create<Model>());
    }

private:
    Scope& scope;
    UIFrame& uiFrame;
    IViewFactory& viewFactory;
};

} // namespace KV
