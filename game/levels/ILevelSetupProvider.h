#pragma once

#include "game/levels/LevelsConfig.h"

namespace KV
{

/// What is about to be played.
struct ResolvedLevelSetup
{
    std::shared_ptr<KV::LevelConfig> LevelConfig;
};

/// Chooses the player's next level.
class ILevelSetupProvider
{
public:
    virtual ~ILevelSetupProvider() = default;

    /// May note its choice in the player's progress; the caller saves.
    virtual ResolvedLevelSetup ResolveLevelSetup() = 0;
};

} // namespace KV
