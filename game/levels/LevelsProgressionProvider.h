#pragma once

#include "game/levels/ILevelSetupProvider.h"

namespace KV
{

/// Leads the player through the levels of the catalogue.
class LevelsProgressionProvider : public ILevelSetupProvider
{
public:
    explicit LevelsProgressionProvider(std::shared_ptr<LevelsConfig> levels) : levels(std::move(levels)) {}

    /// InvalidOperationError when there is no level to play.
    ResolvedLevelSetup ResolveLevelSetup() override;

private:
    std::shared_ptr<LevelsConfig> levels;
};

} // namespace KV
