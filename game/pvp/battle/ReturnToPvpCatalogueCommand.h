#pragma once

#include "game/levels/LoadLevelCommands.h"

namespace KV
{

class PvpScreenViewModel;

/// Back from a duel to the player's vehicles. Behind them lies the level of the campaign that is next.
class ReturnToPvpCatalogueCommand : public BaseLoadLevelCommand
{
public:
    ReturnToPvpCatalogueCommand(UIFrame& uiFrame, ILevelSetupProvider& levelSetupProvider, LevelLoadFlow& flow,
                                const UIConfig& uiConfig, PvpScreenViewModel& catalogue)
        : BaseLoadLevelCommand(uiFrame, levelSetupProvider, flow, uiConfig), catalogue(catalogue)
    {}

protected:
    void HandleLoadingScreenShown() override;

    ResolvedLevelSetup ResolveLevelSetup() override { return levelSetupProvider.ResolveLevelSetup(); }

    Task<> CompleteUIAsync() override;
    Task<> CompleteAfterLoadingAsync(Token token) override;

private:
    PvpScreenViewModel& catalogue;
};

} // namespace KV
