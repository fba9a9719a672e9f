#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/ui/UIFrame.h"
#include "game/core/commands/ICommand.h"
#include "game/meta/cards/ProjectileCardsRewardViewModel.h"
#include "game/meta/progress/PlayerLevelUpService.h"

namespace KV
{

/// Congratulates the player on the levels that he has gained, and pays what they bring when he says so.
class PlayerLevelUpViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<PlayerLevelUpViewModel>;

    PlayerLevelUpViewModel(const PlayerLevelUpSnapshot& gained, PlayerLevelUpService& service,
                           const RewardContentViewModelFactory& tiles,
                           const ProjectileCardsRewardViewModel::Factory& cards);

    Observable<std::string> LevelText;
    ObservableCollection<RewardContentViewModel> Rewards; // what is paid in items, also for cards that fit nowhere
    ObservableCollection<ProjectileCardsRewardViewModel> CardRewards;

    // One of them is there until it was pressed: rewards are claimed, and a level without any is only acknowledged.
    // Nothing can be pressed before somebody waits for the answer.
    Observable<bool> ShowClaimButton, ShowContinueButton;
    Command<> ClaimReward{Observable(false)}, Continue{Observable(false)};

    /// Ends when the player has answered, and the rewards have flown to where they belong.
    Task<> WaitForConfirmationAsync(Token cancellation);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void AllowAnswer(bool isAllowed);
    Task<> ConfirmAsync(Token activity);
    Task<> PlayRewardsAsync(Token activity);

    PlayerLevelUpService& service;
    CompletionSource<> completion;

    BOOST_DESCRIBE_CLASS(PlayerLevelUpViewModel, (ViewModel),
                         (LevelText, Rewards, CardRewards, ShowClaimButton, ShowContinueButton, ClaimReward, Continue),
                         (), ())
};

class PlayerLevelUpScreen : public Popup<PlayerLevelUpViewModel>
{};

/// Shows that while a level-up is pending. One that the player hasn't answered stays pending.
class ShowPlayerLevelUpCommand : public IAsyncCommand
{
public:
    ShowPlayerLevelUpCommand(UIFrame& uiFrame, PlayerProgressionDataManager& progression,
                             const PlayerLevelUpViewModel::Factory& viewModels)
        : uiFrame(uiFrame), progression(progression), viewModels(viewModels)
    {}

    std::shared_ptr<ShowPlayerLevelUpCommand> WithCancellation(Token value)
    {
        cancellation = std::move(value);
        return Keep(*this);
    }

    Task<> ExecuteAsync() override;

private:
    Task<> AskAsync(std::shared_ptr<PlayerLevelUpViewModel> viewModel);
    Task<> CloseAsync();

    UIFrame& uiFrame;
    PlayerProgressionDataManager& progression;
    const PlayerLevelUpViewModel::Factory viewModels;
    Token cancellation = uiFrame.Lifetime();
};

} // namespace KV
