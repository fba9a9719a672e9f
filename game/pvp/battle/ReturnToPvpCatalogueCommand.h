#pragma once

#include "engine/inject/Factory.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/levels/LoadLevelCommands.h"

namespace KV
{

class PvpScreenViewModel;

/// Back from a duel to the player's vehicles. Behind them lies the level of the campaign that is next.
class ReturnToPvpCatalogueCommand : public BaseLoadLevelCommand
{
public:
    ReturnToPvpCatalogueCommand(UIFrame& uiFrame, ILevelSetupProvider& levelSetupProvider, LevelLoadFlow& flow,
                                const UIConfig& uiConfig, PvpScreenViewModel& catalogue,
                                const Factory<ShowPlayerLevelUpCommand>& levelUps)
        : BaseLoadLevelCommand(uiFrame, levelSetupProvider, flow, uiConfig), catalogue(catalogue),
          levelUp(levelUps.Create())
    {}

protected:
    void HandleLoadingScreenShown() override;

    ResolvedLevelSetup ResolveLevelSetup() override { return levelSetupProvider.ResolveLevelSetup(); }

    Task<> CompleteUIAsync() override;
    Task<> CompleteAfterLoadingAsync(Token token) override;

private:
    PvpScreenViewModel& catalogue;
    std::shared_ptr<ShowPlayerLevelUpCommand> levelUp; // made now: nobody can make it once the level has ended
};

} // namespace KV
