/*
 * Builds the road of leagues once, in the constructor, from the player's trophies, his best result
 * and the rewards. Enabling it then connects the commands: the binder's pin distance becomes two
 * flags, a tap on a reward becomes a request for a hint, and Close completes the task that
 * WaitForCloseAsync waits on.
 */
#include "game/pvp/leagues/PvpLeaguesScreen.h"

namespace KV
{

PvpLeaguesLeagueViewModel::PvpLeaguesLeagueViewModel(const PvpLeagueConfig& league, LocalizedString topPlayers,
                                                     bool isLocked,
                                                     std::vector<std::shared_ptr<PvpLeaguesRewardViewModel>> rewards)
    : Name(league.DisplayName), TopPlayers(std::move(topPlayers)), MinimumTrophies(league.TrophyThreshold),
      Icon(league.Emblem()), Ground(league.Ground), Locked(isLocked)
{
    for (auto& reward : rewards)
        Rewards.Add(std::move(reward));
}

PvpLeaguesScreenViewModel::PvpLeaguesScreenViewModel(const PvpLeaguesConfig& leagues, const PvpTopPlayers& topPlayers,
                                                     const PvpDataManager& data, const PvpService& duels,
                                                     const PlayerProfileDataManager& profile,
                                                     ItemViewModelFactory& items)
    : Trophies(duels.Trophies()), Avatar(SpriteOf(profile.Avatar().Value())),
      Reached(PlaceOnRoad(leagues, duels.Trophies())), Best(PlaceOnRoad(leagues, data.Data().BestTrophies)),
      topPlayers(topPlayers), data(data), duels(duels), items(items)
{
    // Goes backwards to put the highest league first. Describe uses the references stored by the
    // initializers, so it can't be called before them.
    for (int i = leagues.Count() - 1; i >= 0; i--)
        Leagues.Add(Describe(leagues[i]));
}

void PvpLeaguesScreenViewModel::OnEnabled()
{
    WhileEnabled(Close.Subscribe([this] { closing.TrySetResult(); }));
    WhileEnabled(Focus.Subscribe([this] { FocusRequested.Raise(); }));
    WhileEnabled(PinMoved.Subscribe([this](float distance) {
        // The sign tells the side; at 0 the pin is in sight and both flags are off.
        IsPinAbove.Set(distance > 0);
        IsPinBelow.Set(distance < 0);
    }));
    // Leagues and rewards are filled in the constructor, so one pass reaches them all.
    for (const auto& league : Leagues)
        for (const auto& reward : league->Rewards)
            WhileEnabled(reward->Click.Subscribe([this](const ScreenAnchor& place) {
                // The place is set before the event, so that listeners find the hint's new
                // position.
                HintPlace.Set(place);
                HintRequested.Raise();
            }));
}

/// A league that has paid shows what it has paid. Where that isn't known any more, it shows no amounts.
std::shared_ptr<PvpLeaguesLeagueViewModel> PvpLeaguesScreenViewModel::Describe(const PvpLeagueConfig& league) const
{
    const bool isReceived = data.IsLeagueRewarded(league.Id());
    // Null both for a league that hasn't paid and for one whose payment isn't recorded. In either
    // case the rewards are computed anew, but the amounts are hidden in the second, as they may
    // differ from what was paid.
    const std::vector<ItemValue>* paid = isReceived ? data.TryGetLeagueRewards(league.Id()) : nullptr;
    std::vector<std::shared_ptr<PvpLeaguesRewardViewModel>> rewards;
    for (const ItemValue& reward : paid ? *paid : duels.GetLeagueRewards(league))
        rewards.push_back(std::make_shared<PvpLeaguesRewardViewModel>(
            reward.Value, items.Create(reward.Item)->Data.Config.DefaultIcon.Load(), isReceived, paid || !isReceived));
    return std::make_shared<PvpLeaguesLeagueViewModel>(league, topPlayers.DescribeLeague(league),
                                                       duels.Trophies() < league.TrophyThreshold, std::move(rewards));
}

float PvpLeaguesScreenViewModel::PlaceOnRoad(const PvpLeaguesConfig& leagues, int trophies)
{
    const int league = leagues.IndexOf(trophies);
    const float passed = static_cast<float>(trophies - leagues[league].TrophyThreshold) / leagues.GetWidth(league);
    // With 4 leagues, someone halfway through the second is at (1 + 0.5) / 4 = 0.375. Anyone in
    // the last stands at 3 / 4 however many trophies he has, since the last width of 1 is no real
    // distance.
    return (league + (leagues.IsLast(league) ? 0 : Clamp01(passed))) / leagues.Count();
}

} // namespace KV
