#pragma once

#include "game/battle/GameplayRoster.h"
#include "game/rehearsal/Thumb.h"

#include <functional>

namespace KV
{

/// The way through a level of the campaign, as a thumb goes it: start, shots until somebody is dead, result, on.
class CampaignWay : public Living
{
public:
    /// Hears where the player is: "chest", "start", "turn", "shot", "result".
    using Listener = std::function<void(std::string_view stage)>;

    CampaignWay(Token token, Listener listener) : token(token), thumb(token), listener(std::move(listener)) {}

    /// From the start screen to the tap that leads to the next level.
    Task<> PlayLevelAsync();

    /// Of the level that lies open.
    static const GameplayRoster& Roster();

private:
    Task<> ReachStartAsync();
    Task<bool> IsOverAsync();
    Task<> TakeTurnAsync();

    Token token;
    Thumb thumb;
    Listener listener;
};

} // namespace KV
