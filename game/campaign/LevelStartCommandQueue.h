#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"

namespace KV
{

/// Shows popups on the start screen, one after another, and only while nothing else lies over it.
class LevelStartCommandQueue : public Living
{
public:
    using Commands = std::vector<std::shared_ptr<IAsyncCommand>>;

    explicit LevelStartCommandQueue(UIFrame& uiFrame) : uiFrame(uiFrame) {}

    /// Ends when the start screen is open again after the last one. One that fails is logged and skipped. Runs wait for
    /// each other.
    Task<> RunAsync(Commands commands, Token token);

    /// The start screen is the current window and fully there, and no load screen covers it.
    bool IsReady() const;

private:
    Task<> RunAllAsync(Commands commands, Token token);

    UIFrame& uiFrame;
    bool isRunning = false;
};

} // namespace KV
