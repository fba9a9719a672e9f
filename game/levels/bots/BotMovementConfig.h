#pragma once

#include "engine/scene/LayerMask.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// How carefully opponents drive. Lengths are metres, times seconds.
class BotMovementConfig : public Asset
{
public:
    LayerMask SurfaceMask = LayerMask::None(); // ground, obstacles, vehicles and water
    float SampleSpacing = 0.5f;                // between two looks at the ground ahead
    float ProbeHeight = 6;                     // above the ground that was found last, from where it looks for the next
    float MaxStepUp = 0.5f;                    // of the ground from one look to the next
    float MaxStepDown = 2;                     // deep enough to drive into craters
    float SafetyMargin = 1;                    // that stays free ahead
    float SettleSpeed = 0.5f;                  // metres a second at which a vehicle counts as standing
    float MoveTimeout = 4;                     // of one drive, until the vehicle stands
    float StuckTimeout = 0.75f;                // without progress
    float MinimumProgressDistance = 0.1f;
    float PlayerShotMovementDelay = 1.5f; // until an opponent without a driving style notices a shot
    float RevalidationInterval = 0.1f;    // between two looks on the way

    static void Mark(Marks<BotMovementConfig>& marks) { marks[&BotMovementConfig::SampleSpacing].AtLeast(0.05); }

private:
    BOOST_DESCRIBE_CLASS(BotMovementConfig, (Asset),
                         (SurfaceMask, SampleSpacing, ProbeHeight, MaxStepUp, MaxStepDown, SafetyMargin, SettleSpeed,
                          MoveTimeout, StuckTimeout, MinimumProgressDistance, PlayerShotMovementDelay,
                          RevalidationInterval),
                         (), ())
};

} // namespace KV
