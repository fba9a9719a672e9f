#pragma once

#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/hud/IViewFactory.h"
#include "game/levels/GameResultScreen.h"
#include "game/pvp/PvpResultReceipt.h"

namespace KV
{

/// Trophies, among the things that a duel brings.
struct PvpTrophiesContent : IGameContent
{
    explicit PvpTrophiesContent(int amount) : Amount(amount) {}

    int Amount; // below zero after a defeat
};

/// They don't fly from here: the player sees them arrive in the table of his league.
class PvpTrophiesRewardViewModel : public RewardContentViewModel
{
public:
    explicit PvpTrophiesRewardViewModel(const std::shared_ptr<const PvpTrophiesContent>& content)
        : RewardContentViewModel(content), Quantity(content->Amount)
    {}

    Observable<int> Quantity;
    ReadOnly<bool> IsGain = Map(Quantity, [](int trophies) { return trophies > 0; });

private:
    BOOST_DESCRIBE_CLASS(PvpTrophiesRewardViewModel, (RewardContentViewModel), (Quantity, IsGain), (), ())
};

/// The player was away for too long.
class PvpAbsenceDefeatScreen : public Window<GameResultScreenViewModel>
{};

/// Shows how a duel has ended, and what it has brought, until the player has seen enough.
class ShowPvpResultCommand : public IAsyncCommand
{
public:
    ShowPvpResultCommand(UIFrame& uiFrame, IViewFactory& views, const BattleRewardsService& rewards,
                         const GameResultScreenViewModel::Factory& results)
        : uiFrame(uiFrame), views(views), rewards(rewards), results(results)
    {}

    /// Without a result there is nothing to show.
    std::shared_ptr<ShowPvpResultCommand> WithResult(std::shared_ptr<const PvpResultReceipt> value);
    std::shared_ptr<ShowPvpResultCommand> WithCancellation(Token value);

    Task<> ExecuteAsync() override;

private:
    UIView& FindScreen() const;
    Task<> PresentAsync(Ref<UIView> screen, std::shared_ptr<GameResultScreenViewModel> viewModel) const;

    UIFrame& uiFrame;
    IViewFactory& views;
    const BattleRewardsService& rewards;
    const GameResultScreenViewModel::Factory results;
    std::shared_ptr<const PvpResultReceipt> result;
    Token token;
};

} // namespace KV
