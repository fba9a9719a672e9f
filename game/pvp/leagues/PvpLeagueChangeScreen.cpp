#include "game/pvp/leagues/PvpLeagueChangeScreen.h"

namespace KV
{

PvpLeagueChangeScreenViewModel::PvpLeagueChangeScreenViewModel(const PvpLeagueConfig& league,
                                                               LocalizedString topPlayers,
                                                               std::span<const ItemValue> rewards,
                                                               const RewardContentViewModelFactory& tiles)
    : LeagueName(league.DisplayName), TopPlayers(std::move(topPlayers)), Icon(league.Emblem())
{
    for (const ItemValue& reward : rewards)
        if (reward.Value > 0)
            Rewards.Add(tiles.Create(std::make_shared<InventoryItemContent>(reward.Item, reward.Value)));
    ShowReward.Set(!Rewards.IsEmpty());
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
        if (!isClaimed) reward->PrepareGrantingAnimation();
    }
}

void PvpLeagueChangeScreenViewModel::OnDisabled()
{
    isClaiming = false;
    for (const auto& reward : Rewards)
        reward->Disable();
}

Task<> PvpLeagueChangeScreenViewModel::ClaimAsync(Token activity)
{
    isClaiming = true;
    co_await PlayGrantingAnimations({Rewards.begin(), Rewards.end()}, activity);
    if (activity.IsCancelled()) co_return;
    isClaiming = false;
    isClaimed = true;
    completion.TrySetResult();
}

} // namespace KV
