#include "game/campaign/LevelsProgressionProvider.h"

#include "engine/core/Errors.h"
#include "game/campaign/MissionLevelMode.h"

#include <fmt/format.h>

namespace KV
{

ResolvedLevelSetup LevelsProgressionProvider::ResolveLevelSetup()
{
    const int number = progress.CurrentLevelNumber().Value();
    if (number < 1 || levels.Configs.empty() || !levels.Configs.front())
        throw InvalidOperationError(fmt::format("LevelsConfig '{}': there is no level {}.", levels.Name(), number));
    const auto place = static_cast<std::size_t>(number - 1) % levels.Configs.size();
    return {levels.Configs[place], std::make_shared<EffectiveWindSettings>(wind),
            std::make_shared<MissionLevelMode>(number)};
}

} // namespace KV
