#pragma once

#include "engine/async/Waits.h"
#include "game/core/commands/ICommand.h"
#include "game/tutorials/TutorialController.h"

namespace KV
{

/// Teaches what can be taught now, and waits for the end of that. While others teach the same, it waits for them.
class RunTutorialCommand : public IAsyncCommand
{
public:
    explicit RunTutorialCommand(TutorialController& tutorials) : tutorials(tutorials) {}

    /// With the services of a battle or level. Cancel the token before it goes.
    std::shared_ptr<RunTutorialCommand> Initialize(TutorialContext context, Scope& owner, Token token);

    Task<> ExecuteAsync() override;

private:
    TutorialController& tutorials;
    std::shared_ptr<Classroom> room;
    Token cancellation;
};

} // namespace KV
