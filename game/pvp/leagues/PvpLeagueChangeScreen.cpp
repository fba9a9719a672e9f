/*
 * Drives the screen of a league change. Continue completes it at once, Claim only after the
 * rewards have flown, and isClaiming keeps both commands idle meanwhile.
 */
#include "game/pvp/leagues/PvpLeagueChangeScreen.h"

namespace KV
{

PvpLeagueChangeScreenViewModel::PvpLeagueChangeScreenViewModel(
    const PvpLeagueConfig& league, LocalizedString topPlayers,
    std::vector<std::shared_ptr<RewardContentViewModel>> rewards)
    : LeagueName(league.DisplayName), TopPlayers(std::move(topPlayers)), Icon(league.Emblem()),
      ShowReward(!rewards.empty())
{
    for (auto& reward : rewards)
        Rewards.Add(std::move(reward));
}

void PvpLeagueChangeScreenViewModel::OnEnabled()
{
    WhileEnabled(Claim.Subscribe([this] {
        if (!isClaiming) Forget(ClaimAsync(Activity()), this);
    }));
    WhileEnabled(Continue.Subscribe([this] {
        if (!isClaiming) completion.TrySetResult();
    }));
    for (const auto& reward : Rewards)
    {
        reward->Enable();
        // Once claimed, the rewards aren't prepared for another flight when the screen is enabled
        // again.
        if (!isClaimed) reward->PrepareGrantingAnimation();
    }
}

void PvpLeagueChangeScreenViewModel::OnDisabled()
{
    // A cancelled ClaimAsync returns without clearing this flag, and both commands would stay
    // blocked.
    isClaiming = false;
    for (const auto& reward : Rewards)
        reward->Disable();
}

Task<> PvpLeagueChangeScreenViewModel::ClaimAsync(Token activity)
{
    isClaiming = true;
    co_await PlayGrantingAnimations({Rewards.begin(), Rewards.end()}, activity);
    // A cancelled flight counts as not claimed and completes nothing, so the rewards can be
    // claimed later.
    if (activity.IsCancelled()) co_return;
    isClaiming = false;
    isClaimed = true;
    completion.TrySetResult();
}

} // namespace KV
