#pragma once

#include "engine/data/Asset.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// What the whole game agrees on.
class GameConfig : public Asset
{
public:
    using Asset::Asset;

    // When these features may be used.
    Restrictions MovementAvailabilityRestrictions, StartGameplayScreenRestrictions, LevelEndInterstitialRestrictions;

    /// While a shot flies, the side that hasn't fired may drive.
    bool MovementDuringOpponentShotEnabled = false;

private:
    BOOST_DESCRIBE_CLASS(GameConfig, (Asset),
                         (MovementAvailabilityRestrictions, StartGameplayScreenRestrictions,
                          LevelEndInterstitialRestrictions, MovementDuringOpponentShotEnabled),
                         (), ())
};

} // namespace KV
