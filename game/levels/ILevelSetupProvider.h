#pragma once

#include "game/levels/ResolvedLevelSetup.h"

namespace KV
{

/// Chooses the player's next level.
class ILevelSetupProvider
{
public:
    virtual ~ILevelSetupProvider() = default;

    /// May note its choice in the player's progress; the caller saves.
    virtual ResolvedLevelSetup ResolveLevelSetup() = 0;
};

} // namespace KV
