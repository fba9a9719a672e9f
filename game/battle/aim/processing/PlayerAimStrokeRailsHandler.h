#pragma once

#include "game/battle/aim/processing/PlayerAimProcessingHandler.h"

namespace KV
{

/// Keeps a stroke that begins along an axis on it, until it leaves the gutter beside it or turns back.
class PlayerAimStrokeRailsHandler : public PlayerAimProcessingHandler<PlayerAimStrokeRailsConfig>
{
protected:
    Vec2 Filter(const PlayerAimStrokeRailsConfig& config, Vec2 delta, float duration) override;
    void ForgetStroke() override;

private:
    enum class Phase
    {
        Undecided,
        Railed,
        Free
    };

    void UpdatePhase(const PlayerAimStrokeRailsConfig& config);

    Phase phase = Phase::Undecided;
    bool horizontal = false;
    Vec2 strokeOffset;
};

} // namespace KV
