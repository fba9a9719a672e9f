#pragma once

#include "engine/inject/Scope.h"
#include "game/core/commands/ICommand.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

/// Shows a screen with its view model.
template <class Screen>
class OpenScreenCommand : public IAsyncCommand
{
public:
    explicit OpenScreenCommand(Scope& scope) : scope(scope) {}

    Task<> ExecuteAsync() override { return OpenScreen(scope, typeid(Screen)); }

private:
    Scope& scope;
};

} // namespace KV
