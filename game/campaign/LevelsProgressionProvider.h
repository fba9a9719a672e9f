#pragma once

#include "game/levels/ILevelSetupProvider.h"
#include "game/levels/LevelsDataManager.h"

namespace KV
{

/// Leads the player through the campaign: the level after the last one that he has won.
class LevelsProgressionProvider : public ILevelSetupProvider
{
public:
    LevelsProgressionProvider(const LevelsConfig& levels, const LevelsDataManager& progress, const WindConfig& wind)
        : levels(levels), progress(progress), wind(wind)
    {}

    /// InvalidOperationError when there is no level to play.
    ResolvedLevelSetup ResolveLevelSetup() override;

private:
    const LevelsConfig& levels;
    const LevelsDataManager& progress;
    const WindConfig& wind;
};

} // namespace KV
