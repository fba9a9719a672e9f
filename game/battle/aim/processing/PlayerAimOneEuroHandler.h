#pragma once

#include "game/battle/aim/processing/PlayerAimProcessingHandler.h"

namespace KV
{

/// Follows the finger through a low-pass filter that opens with its speed, and gives the steps of what follows.
class PlayerAimOneEuroHandler : public PlayerAimProcessingHandler<PlayerAimOneEuroConfig>
{
protected:
    Vec2 Filter(const PlayerAimOneEuroConfig& config, Vec2 delta, float duration) override;

    void ForgetStroke() override { filterState.reset(); }

private:
    struct FilterState
    {
        Vec2 RawPosition, FilteredPosition, FilteredDerivative;
    };

    std::optional<FilterState> filterState;
};

} // namespace KV
