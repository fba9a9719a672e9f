#include "game/core/granting/GameContentGrantingSystem.h"

#include "engine/core/Errors.h"
#include "game/core/FullTypeName.h"

namespace KV
{

void GameContentGrantingSystem::Process(const IGameContent& content, std::string_view source)
{
    for (IGameContentProcessor& processor : processors)
        if (processor.TryProcess(content, *this, source)) return;
    throw InvalidOperationError("No processor found for content of type " + FullTypeName(typeid(content)));
}

void GameContentGrantingSystem::Process(const GameContents& contents, std::string_view source)
{
    for (const auto& content : contents)
        Process(*content, source);
}

} // namespace KV
