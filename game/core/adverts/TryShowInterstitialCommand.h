#pragma once

#include "game/core/adverts/IAdsService.h"
#include "game/core/commands/ICommand.h"

namespace KV
{

class GameConfig;
class RestrictionsProcessor;

/// Shows an advert between two battles, if it may, and ends when the player is back. One that never says so holds him
/// up for two minutes at most.
class TryShowInterstitialCommand : public IAsyncCommand
{
public:
    static constexpr double LongestSeconds = 120;

    TryShowInterstitialCommand(IAdsService& ads, const GameConfig& config, const RestrictionsProcessor& restrictions)
        : ads(ads), config(config), restrictions(restrictions)
    {}

    std::shared_ptr<TryShowInterstitialCommand> WithPlacement(AdsPlacement value);

    /// Ends the wait alone.
    std::shared_ptr<TryShowInterstitialCommand> WithCancellation(Token value);

    Task<> ExecuteAsync() override;

private:
    IAdsService& ads;
    const GameConfig& config;
    const RestrictionsProcessor& restrictions;
    AdsPlacement placement = AdsPlacement::None;
    Token cancellation;
};

} // namespace KV
