#pragma once

#include "engine/data/Asset.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// When and at what price a destroyed player may go on.
class ReviveConfig : public Asset
{
public:
    using Asset::Asset;

    Restrictions ActivityRestrictions;
    int RestoredHealthPercent = 50;
    int OpponentHealthPercentThreshold = 50; // no offer while the opponents have more than this together
    float CountdownSeconds = 8;
    int CooldownGames = 0; // campaign battles without an offer after one with a revive
    int HardCurrencyCost = 10;

    static void Mark(Marks<ReviveConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(ReviveConfig, (Asset),
                         (ActivityRestrictions, RestoredHealthPercent, OpponentHealthPercentThreshold, CountdownSeconds,
                          CooldownGames, HardCurrencyCost),
                         (), ())
};

} // namespace KV
