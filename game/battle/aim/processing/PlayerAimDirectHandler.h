/*
 * Serves PlayerAimDirectConfig, which the input processor falls back on when no processing is set;
 * it keeps no state for Reset to clear.
 */
#pragma once

#include "game/battle/aim/processing/PlayerAimProcessingHandler.h"

namespace KV
{

/// Changes nothing.
class PlayerAimDirectHandler : public Living, public IPlayerAimProcessingHandler
{
public:
    const std::type_info& ConfigType() const override { return typeid(PlayerAimDirectConfig); }

    Vec2 Process(const IPlayerAimProcessingConfig&, Vec2 rawDelta, float) override { return rawDelta; }

    void Reset() override {}
};

} // namespace KV
