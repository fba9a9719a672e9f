/*
 * Resolves to the first level of the catalogue on each call, and throws when the catalogue is
 * empty or that entry is null.
 */
#include "game/levels/LevelsProgressionProvider.h"

#include "engine/core/Errors.h"

#include <fmt/format.h>

namespace KV
{

ResolvedLevelSetup LevelsProgressionProvider::ResolveLevelSetup()
{
    if (levels->Configs.empty() || !levels->Configs.front())
        throw InvalidOperationError(fmt::format("LevelsConfig '{}': there is no level to play.", levels->Name()));
    return {levels->Configs.front()};
}

} // namespace KV
