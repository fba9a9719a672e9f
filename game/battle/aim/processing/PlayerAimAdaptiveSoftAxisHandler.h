#pragma once

#include "game/battle/aim/processing/PlayerAimProcessingHandler.h"
#include "game/battle/aim/processing/PlayerAimTrajectoryHistory.h"

namespace KV
{

/// Weakens the smaller axis, the more the straighter and the nearer to an axis the finger goes.
class PlayerAimAdaptiveSoftAxisHandler : public PlayerAimProcessingHandler<PlayerAimAdaptiveSoftAxisConfig>
{
protected:
    Vec2 Filter(const PlayerAimAdaptiveSoftAxisConfig& config, Vec2 delta, float duration) override;

    void ForgetStroke() override { history.Reset(); }

private:
    PlayerAimTrajectoryHistory history;
};

} // namespace KV
