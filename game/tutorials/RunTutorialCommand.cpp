/*
 * Runs one round of lessons as a command; Initialize must come before ExecuteAsync, which throws
 * without a classroom.
 */
#include "game/tutorials/RunTutorialCommand.h"

#include "engine/core/Errors.h"

namespace KV
{

std::shared_ptr<RunTutorialCommand> RunTutorialCommand::Initialize(TutorialContext context, Scope& owner, Token token)
{
    room = std::make_shared<Classroom>(context, owner);
    cancellation = std::move(token);
    return Keep(*this);
}

Task<> RunTutorialCommand::ExecuteAsync()
{
    if (!room) throw InvalidOperationError("A tutorial command requires an explicit context and owning resolver.");
    cancellation.ThrowIfCancelled();
    co_await tutorials.TeachAsync(room, cancellation);
    // TeachAsync returns at once while others teach, so this waits for their lesson. No active
    // lesson, or one in another context, ends the wait.
    co_await WaitUntil([this] { return tutorials.ActiveContext() != room->Context; }, cancellation);
}

} // namespace KV
