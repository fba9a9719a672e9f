#include "game/pvp/battle/ReturnToPvpCatalogueCommand.h"

#include "game/common/WireboxProvider.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/pvp/screens/OfferPvpPlayerNameCommand.h"
#include "game/pvp/screens/PvpScreen.h"

namespace KV
{

void ReturnToPvpCatalogueCommand::HandleLoadingScreenShown()
{
    Forget(uiFrame.HideAll(Transition::None), this);
}

Task<> ReturnToPvpCatalogueCommand::CompleteUIAsync()
{
    return uiFrame.Show<PvpScreen>(catalogue, {.Transition = Transition::None});
}

/// The level whose factory made this command has ended, so the game's own one makes these.
Task<> ReturnToPvpCatalogueCommand::CompleteAfterLoadingAsync(Token token)
{
    auto& commands = *WireboxProvider::Resolve<CommandsFactory>();
    co_await commands.Create<ShowPlayerLevelUpCommand>()->WithCancellation(token)->ExecuteAsync();
    if (!token.IsCancelled()) commands.Create<OfferPvpPlayerNameCommand>()->Execute();
}

} // namespace KV
