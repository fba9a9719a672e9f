#pragma once

#include "engine/core/Living.h"
#include "game/common/UsingEngine.h"

#include <string_view>

namespace KV
{

/// All that the game reports about itself goes through here to the publisher.
class AnalyticsService : public Living
{
public:
    /// The game has started, and the player sees it.
    void TrackApplicationLoad();

    // By how much a currency has changed, how much there was before, and what it was for: "battle_reward".

    void TrackSoftChange(int delta, int before, std::string_view place);
    void TrackHardChange(int delta, int before, std::string_view place);
    void TrackCustomCurrencyChange(std::string_view currency, int delta, int before, std::string_view place);
};

} // namespace KV
