/*
 * Turns the count of completed levels into the setup of the next one: its config, its wind and its
 * mission mode. The configuration is validated and the level selected before anything is written
 * to the progress.
 */
#include "game/campaign/LevelsProgressionProvider.h"

#include "engine/core/Errors.h"
#include "game/campaign/MissionLevelMode.h"

#include <fmt/format.h>
#include <limits>

namespace KV
{

ResolvedLevelSetup LevelsProgressionProvider::ResolveLevelSetup()
{
    config.ValidateConfiguration(catalog);
    const int completed = progress.CompletedCount().Value();
    // The largest int is refused because adding 1 to it would overflow.
    if (completed < 0 || completed == std::numeric_limits<int>::max())
        throw InvalidOperationError(
            fmt::format("LevelsProgressionConfig '{}': Completed level count {} cannot be converted to a positive "
                        "level number.",
                        config.Name(), completed));
    // With 0 levels completed this is level 1, with 7 it is level 8.
    const int number = completed + 1;
    const auto& [setup, randomLevelId] = config.Select(number);
    // A level that was not drawn at random clears the pending entry, so none is left over from an
    // earlier number.
    if (randomLevelId)
        progress.SetPendingRandomLevel(number, *randomLevelId);
    else
        progress.SetPendingRandomLevel(0, {});
    return {setup.LevelConfig,
            std::make_shared<EffectiveWindSettings>(wind, setup.OverrideWindSettings, setup.WindyLevelProbability,
                                                    setup.WindWeathers),
            std::make_shared<MissionLevelMode>(number, setup.OpponentPools, opponents.Resolve(number))};
}

} // namespace KV
