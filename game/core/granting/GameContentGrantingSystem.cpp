/*
 * Offers each piece of content to the processors in turn until one accepts it. The system passes
 * itself along as the handler, so content nested in other content comes back through the same
 * Process functions.
 */
#include "game/core/granting/GameContentGrantingSystem.h"

#include "engine/core/Errors.h"
#include "game/core/FullTypeName.h"

namespace KV
{

namespace
{

[[noreturn]] void ThrowNoProcessor(const std::string& type)
{
    throw InvalidOperationError("No processor found for content of type " + type);
}

} // namespace

void GameContentGrantingSystem::Process(const IGameContent& content, std::string_view source)
{
    for (IGameContentProcessor& processor : processors)
        if (processor.TryProcess(content, *this, source)) return;
    // Through the reference, typeid names the actual class of the content, not the interface.
    ThrowNoProcessor(FullTypeName(typeid(content)));
}

void GameContentGrantingSystem::Process(const GameContents& contents, std::string_view source)
{
    for (const auto& content : contents)
    {
        if (!content) ThrowNoProcessor({}); // a document can hold an empty place
        Process(*content, source);
    }
}

} // namespace KV
