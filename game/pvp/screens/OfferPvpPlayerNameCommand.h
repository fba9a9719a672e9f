/*
 * Opens the popup for a name once a duel is on record, provided that the player has no custom name
 * and the frame accepts input. That it was shown is kept in the save data of the duels.
 */
#pragma once

#include "game/core/commands/ICommand.h"
#include "game/core/save/PersistenceManager.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/meta/profile/PlayerNameChangePopup.h"
#include "game/meta/profile/PlayerProfileDataManager.h"
#include "game/pvp/PvpDataManager.h"

namespace KV
{

/// Asks a player without a name of his own for one, after his first duel and never again.
class OfferPvpPlayerNameCommand : public ICommand
{
public:
    OfferPvpPlayerNameCommand(Scope& scope, UIFrame& uiFrame, PvpDataManager& duels,
                              const PlayerProfileDataManager& profile, PersistenceManager& persistence)
        : scope(scope), uiFrame(uiFrame), duels(duels), profile(profile), persistence(persistence)
    {}

    void Execute() override
    {
        const PvpSaveData& data = duels.Data();
        // While the frame isn't interactable nothing is marked, so a later call can still ask.
        if (data.Matches == 0 || data.NamePromptShown || profile.HasCustomName() || !uiFrame.IsInteractable.Value())
            return;
        // Marked and saved before the popup opens: leaving it without an answer doesn't bring it
        // back.
        duels.MarkNamePromptShown();
        persistence.Save();
        Forget(OpenPopup(scope, typeid(PlayerNameChangePopup), {}));
    }

private:
    Scope& scope;
    UIFrame& uiFrame;
    PvpDataManager& duels;
    const PlayerProfileDataManager& profile;
    PersistenceManager& persistence;
};

} // namespace KV
