#pragma once

#include "game/core/commands/ICommand.h"

#include <functional>

namespace KV
{

/// Wraps a function; without one it does nothing.
class CallbackCommand : public ICommand
{
public:
    explicit CallbackCommand(std::function<void()> callback = {}) : callback(std::move(callback)) {}

    void Execute() override
    {
        if (callback) callback();
    }

private:
    std::function<void()> callback;
};

} // namespace KV
