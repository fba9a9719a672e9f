#pragma once

#include "game/levels/ILevelSetupProvider.h"
#include "game/levels/LevelsDataManager.h"
#include "game/levels/LevelsProgressionConfig.h"
#include "game/levels/opponents/OpponentProgressionConfig.h"

namespace KV
{

/// Leads the player through the campaign: the level after the last one that he has won.
class LevelsProgressionProvider : public ILevelSetupProvider
{
public:
    LevelsProgressionProvider(const LevelsProgressionConfig& config, const LevelsConfig& catalog,
                              LevelsDataManager& progress, const WindConfig& wind,
                              const OpponentProgressionProvider& opponents)
        : config(config), catalog(catalog), progress(progress), wind(wind), opponents(opponents)
    {}

    /// InvalidOperationError when there is no level to play, or the configuration is broken; then nothing was noted.
    ResolvedLevelSetup ResolveLevelSetup() override;

private:
    const LevelsProgressionConfig& config;
    const LevelsConfig& catalog;
    LevelsDataManager& progress;
    const WindConfig& wind;
    const OpponentProgressionProvider& opponents;
};

} // namespace KV
