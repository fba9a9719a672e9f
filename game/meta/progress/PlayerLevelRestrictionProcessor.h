/*
 * Lets a level restriction pass once the player's level is high enough; the level is read at each
 * check, so a level-up counts at once.
 */
#pragma once

#include "game/core/restrictions/RestrictionProcessor.h"
#include "game/meta/acquisition/PlayerLevelRestriction.h"
#include "game/meta/progress/PlayerProgressionDataManager.h"

namespace KV
{

class PlayerLevelRestrictionProcessor : public RestrictionProcessor<PlayerLevelRestriction>
{
public:
    explicit PlayerLevelRestrictionProcessor(PlayerProgressionDataManager& progression) : progression(progression) {}

protected:
    bool IsPassedInternal(const PlayerLevelRestriction& restriction) override
    {
        // The required level itself is enough: for 5, level 5 passes and level 4 doesn't.
        return progression.Level() >= restriction.RequiredLevel;
    }

private:
    PlayerProgressionDataManager& progression;
};

} // namespace KV
