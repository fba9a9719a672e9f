#pragma once

#include "engine/data/Asset.h"
#include "engine/scene/Template.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// What the whole game agrees on.
class GameConfig : public Asset
{
public:
    using Asset::Asset;

    // Templates for each battle: the camera rig, and what draws the player's arcs.
    Template<Component> CameraRig, PlayerTrajectoryPreviewPrefab;

    // When these features may be used.
    Restrictions MovementAvailabilityRestrictions, StartGameplayScreenRestrictions, LevelEndInterstitialRestrictions;

    /// While a shot flies, the side that hasn't fired may drive.
    bool MovementDuringOpponentShotEnabled = false;

private:
    BOOST_DESCRIBE_CLASS(GameConfig, (Asset),
                         (CameraRig, PlayerTrajectoryPreviewPrefab, MovementAvailabilityRestrictions,
                          StartGameplayScreenRestrictions, LevelEndInterstitialRestrictions,
                          MovementDuringOpponentShotEnabled),
                         (), ())
};

} // namespace KV
