#pragma once

#include "game/battle/aim/processing/PlayerAimProcessingHandler.h"
#include "game/battle/aim/processing/PlayerAimTrajectoryHistory.h"

namespace KV
{

/// Puts a straight stroke on the nearer axis, and takes it off when it turns away.
class PlayerAimDirectionalRailsHandler : public PlayerAimProcessingHandler<PlayerAimDirectionalRailsConfig>
{
protected:
    Vec2 Filter(const PlayerAimDirectionalRailsConfig& config, Vec2 delta, float duration) override;
    void ForgetStroke() override;

private:
    enum class Axis
    {
        Free,
        Horizontal,
        Vertical
    };

    Axis FindAxis(const PlayerAimDirectionalRailsConfig& config, Vec2 delta) const;

    PlayerAimTrajectoryHistory history;
    Axis activeAxis = Axis::Free;
};

} // namespace KV
