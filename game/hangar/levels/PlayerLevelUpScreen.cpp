#include "game/hangar/levels/PlayerLevelUpScreen.h"

#include "engine/async/Combine.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

PlayerLevelUpViewModel::PlayerLevelUpViewModel(const PlayerLevelUpSnapshot& gained, PlayerLevelUpService& service,
                                               const RewardContentViewModelFactory& tiles)
    : LevelText(std::to_string(gained.Level)), service(service)
{
    for (const ItemValue& resource : gained.Resources)
        Rewards.Add(tiles.Create(std::make_shared<InventoryItemContent>(resource.Item, resource.Value)));
    ShowRewards.Set(!Rewards.IsEmpty());
}

void PlayerLevelUpViewModel::OnEnabled()
{
    for (const auto& reward : Rewards)
        reward->Enable();
    WhileEnabled(ClaimReward.Subscribe([this] { Forget(ClaimAsync(Activity()), this); }));
    WhileEnabled(Continue.Subscribe([this] {
        AllowAnswer(false);
        service.TryConfirm();
        completion.TrySetResult();
    }));
}

void PlayerLevelUpViewModel::OnDisabled()
{
    AllowAnswer(false);
    for (const auto& reward : Rewards)
        reward->Disable();
    completion.TrySetCancelled();
}

Task<> PlayerLevelUpViewModel::WaitForConfirmationAsync(Token cancellation)
{
    AllowAnswer(true);
    return Abandonable(completion.GetTask(), std::move(cancellation));
}

void PlayerLevelUpViewModel::AllowAnswer(bool isAllowed)
{
    ClaimReward.CanExecute().Set(isAllowed && ShowRewards.Value());
    Continue.CanExecute().Set(isAllowed && !ShowRewards.Value());
}

/// Whatever goes wrong, the player goes on.
Task<> PlayerLevelUpViewModel::ClaimAsync(Token activity)
{
    AllowAnswer(false);
    return Finally(PlayRewardsAsync(std::move(activity)), [this] { completion.TrySetResult(); });
}

Task<> PlayerLevelUpViewModel::PlayRewardsAsync(Token activity)
{
    for (const auto& reward : Rewards)
        reward->PrepareGrantingAnimation();
    if (!service.TryConfirm()) co_return;
    std::vector<Task<>> flights;
    for (const auto& reward : Rewards)
        flights.push_back(reward->PlayGrantingAnimation(activity));
    co_await WhenAll(std::move(flights));
}

Task<> ShowPlayerLevelUpCommand::ExecuteAsync()
{
    cancellation.ThrowIfCancelled();
    const std::optional<PlayerLevelUpSnapshot> gained = progression.PendingLevelUp();
    if (!gained) return {};
    return Finally(AskAsync(std::make_shared<PlayerLevelUpViewModel>(*gained, service, tiles)),
                   [this] { return CloseAsync(); });
}

Task<> ShowPlayerLevelUpCommand::AskAsync(std::shared_ptr<PlayerLevelUpViewModel> viewModel)
{
    co_await Transit(uiFrame.Show<PlayerLevelUpScreen>(viewModel), cancellation);
    co_await viewModel->WaitForConfirmationAsync(cancellation);
}

Task<> ShowPlayerLevelUpCommand::CloseAsync()
{
    auto* const screen = uiFrame.Find<PlayerLevelUpScreen>();
    return screen && screen->State() != ViewState::Closed ? Task<>(UnlessCancelled(uiFrame.Hide(*screen))) : Task<>();
}

} // namespace KV
