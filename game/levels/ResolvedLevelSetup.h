#pragma once

#include "game/combat/wind/WindConfig.h"
#include "game/levels/ILevelMode.h"
#include "game/levels/LevelsConfig.h"

namespace KV
{

/// What is about to be played, and how.
struct ResolvedLevelSetup
{
    std::shared_ptr<KV::LevelConfig> LevelConfig;
    std::shared_ptr<EffectiveWindSettings> WindSettings;
    std::shared_ptr<ILevelMode> Mode;

    /// The same battle at another place.
    ResolvedLevelSetup WithLevelConfig(std::shared_ptr<KV::LevelConfig> level) const
    {
        return {std::move(level), WindSettings, Mode};
    }
};

} // namespace KV
