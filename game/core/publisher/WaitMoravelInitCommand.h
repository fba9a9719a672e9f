#pragma once

#include "game/core/commands/ICommand.h"

namespace KV
{

/// Gives the publisher's SDK some time to get ready; then the game goes on without it.
class WaitMoravelInitCommand : public IAsyncCommand
{
public:
    static constexpr double MaxWaitTime = 15; // seconds of game time

    Task<> ExecuteAsync() override;
};

} // namespace KV
