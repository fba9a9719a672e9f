#pragma once

#include "engine/async/Combine.h"
#include "engine/core/Living.h"
#include "engine/core/Log.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// Something that the player or the game wants done, and that several places can ask for. It gets its services through
/// its constructor, and its parameters through functions named With…, which return the command itself.
class ICommand : public Living
{
public:
    virtual void Execute() = 0;
};

/// One that takes its time. While it runs it keeps itself.
class IAsyncCommand : public ICommand
{
public:
    virtual Task<> ExecuteAsync() = 0;

    /// Starts it, and nobody waits: an error is logged.
    void Execute() override
    {
        LogErrors([this] { Forget(ExecuteAsync(), this); }, this);
    }
};

} // namespace KV
