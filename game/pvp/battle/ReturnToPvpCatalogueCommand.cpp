#include "game/pvp/battle/ReturnToPvpCatalogueCommand.h"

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

Task<> ReturnToPvpCatalogueCommand::CompleteAfterLoadingAsync(Token token)
{
    return levelUp->WithCancellation(token)->ExecuteAsync();
}

} // namespace KV
