#pragma once

#include "game/battle/IBattleSession.h"
#include "game/battle/revive/ReviveDataManager.h"
#include "game/core/save/PersistenceManager.h"

namespace KV
{

/// A campaign battle as the player's progress sees it.
class MissionBattleSession : public IBattleSession
{
public:
    MissionBattleSession(ReviveDataManager& revives, PersistenceManager& persistence)
        : revives(revives), persistence(persistence)
    {}

    /// Nothing keeps a mission from beginning.
    bool TryBegin() override
    {
        revives.MarkGameStarted();
        persistence.Save();
        return true;
    }

    void Complete(MatchOutcome, MatchEndReason) override {}

private:
    ReviveDataManager& revives;
    PersistenceManager& persistence;
};

} // namespace KV
