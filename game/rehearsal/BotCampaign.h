#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/levels/bots/BotDifficultyConfig.h"

namespace KV
{

/// What a battle was like for one side.
struct BotSide
{
    int Shots = 0, Hits = 0;
};

struct BotBattle
{
    std::string Level;
    bool IsWon = false; // by the player's side
    BotSide Player, Opponents;
    double Seconds = 0; // from the start button to the result
};

/// Plays the real campaign without anybody at the controls: one bot has the player's vehicle, and all opponents play
/// with the other difficulty. The game has to run already.
///
///     BotCampaign campaign(veteran, recruit);
///     BotBattle battle = co_await campaign.PlayLevelAsync(token);      // then the next level lies open
class BotCampaign : public Living
{
public:
    BotCampaign(std::shared_ptr<BotDifficultyConfig> player, const std::shared_ptr<BotDifficultyConfig>& opponents);

    Task<BotBattle> PlayLevelAsync(Token token);

private:
    std::shared_ptr<BotDifficultyConfig> player;
};

} // namespace KV
