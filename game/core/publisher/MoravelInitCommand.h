#pragma once

#include "game/core/commands/ICommand.h"
#include "game/core/publisher/MoravelApp.h"

namespace KV
{

/// Starts the publisher's SDK.
class MoravelInitCommand : public ICommand
{
public:
    void Execute() override { MoravelApp::Current().Init(); }
};

} // namespace KV
