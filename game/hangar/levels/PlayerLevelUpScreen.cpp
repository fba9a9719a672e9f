/*
 * Shows a pending level-up and waits until the player has answered it. The command creates the
 * view model, shows the screen and awaits WaitForConfirmationAsync, which lets the buttons work. A
 * press runs ConfirmAsync, which confirms with the service, plays the animations and then sets the
 * completion. That ends the wait, and the command closes the screen.
 */
#include "game/hangar/levels/PlayerLevelUpScreen.h"

#include "engine/async/Combine.h"
#include "game/hud/UIFrameExtensions.h"

namespace KV
{

namespace
{

/// One entry for each item.
std::vector<ItemValue> Merge(std::vector<ItemValue> resources, const ItemValue& more)
{
    // An amount below 1 adds no entry; 50 more of an item that has 100 gives one entry of 150.
    if (more.Value < 1) return resources;
    const auto same = std::ranges::find(resources, more.Item, &ItemValue::Item);
    if (same == resources.end())
        resources.push_back(more);
    else
        same->Value = SaturatingAdd(same->Value, more.Value);
    return resources;
}

} // namespace

PlayerLevelUpViewModel::PlayerLevelUpViewModel(const PlayerLevelUpSnapshot& gained, PlayerLevelUpService& service,
                                               const RewardContentViewModelFactory& tiles,
                                               const ProjectileCardsRewardViewModel::Factory& cards)
    : LevelText(std::to_string(gained.Level)), service(service)
{
    const ProjectileCardsReward dealt = service.GetCardsReward(gained);
    const std::vector<ItemValue> resources = Merge(gained.Resources, dealt.Converted);
    for (const ItemValue& resource : resources)
        Rewards.Add(tiles.Create(std::make_shared<InventoryItemContent>(resource.Item, resource.Value)));
    for (const ProjectileCardsGrant& grant : dealt.Grants)
        CardRewards.Add(cards.Create(grant, true, resources));
    // Exactly one of the two buttons shows. Cards alone are enough for claiming, even when no
    // items are paid.
    ShowClaimButton.Set(!resources.empty() || !dealt.Grants.empty());
    ShowContinueButton.Set(!ShowClaimButton.Value());
}

void PlayerLevelUpViewModel::OnEnabled()
{
    for (const auto& reward : Rewards)
        reward->Enable();
    // Both buttons take the same path; they differ only in when they show.
    for (Command<>* const answer : {&ClaimReward, &Continue})
        WhileEnabled(answer->Subscribe([this] { Forget(ConfirmAsync(Activity()), this); }));
}

void PlayerLevelUpViewModel::OnDisabled()
{
    AllowAnswer(false);
    for (const auto& reward : Rewards)
        reward->Disable();
    // Ends the wait when the view goes without an answer. After a finished answer the completion
    // is already set, and this changes nothing.
    completion.TrySetCancelled();
}

Task<> PlayerLevelUpViewModel::WaitForConfirmationAsync(Token cancellation)
{
    AllowAnswer(true);
    return Abandonable(completion.GetTask(), std::move(cancellation));
}

void PlayerLevelUpViewModel::AllowAnswer(bool isAllowed)
{
    ClaimReward.CanExecute().Set(isAllowed && ShowClaimButton.Value());
    Continue.CanExecute().Set(isAllowed && ShowContinueButton.Value());
}

/// Whatever goes wrong, the player goes on.
Task<> PlayerLevelUpViewModel::ConfirmAsync(Token activity)
{
    // This comes before anything asynchronous, so that a second press can't confirm again.
    AllowAnswer(false);
    ShowClaimButton.Set(false);
    ShowContinueButton.Set(false);
    // The completion is set even when the rewards fail, or the command would wait on. The captured
    // self keeps the view model alive until then.
    return Finally(PlayRewardsAsync(std::move(activity)), [self = Keep(*this)] { self->completion.TrySetResult(); });
}

Task<> PlayerLevelUpViewModel::PlayRewardsAsync(Token activity)
{
    // When the service declines, nothing is animated, but ConfirmAsync still ends the wait.
    if (!service.TryConfirm()) co_return;
    for (const auto& reward : Rewards)
        reward->PrepareGrantingAnimation();
    co_await PlayGrantingAnimations({Rewards.begin(), Rewards.end()}, activity);
}

Task<> ShowPlayerLevelUpCommand::ExecuteAsync()
{
    cancellation.ThrowIfCancelled();
    const std::optional<PlayerLevelUpSnapshot> gained = progression.PendingLevelUp();
    if (!gained) return {};
    // Closing also follows a failure or a cancellation of AskAsync.
    return Finally(AskAsync(viewModels.Create(*gained)), [self = Keep(*this)] { return self->CloseAsync(); });
}

Task<> ShowPlayerLevelUpCommand::AskAsync(std::shared_ptr<PlayerLevelUpViewModel> viewModel)
{
    // The answer is awaited only after the transition, so the buttons stay dead while the screen
    // appears.
    co_await Transit(uiFrame.Show<PlayerLevelUpScreen>(viewModel), cancellation);
    co_await viewModel->WaitForConfirmationAsync(cancellation);
}

/// Also when another window has covered it: nobody waits for its answer any more.
Task<> ShowPlayerLevelUpCommand::CloseAsync()
{
    auto* const screen = uiFrame.Find<PlayerLevelUpScreen>();
    return screen ? Task<>(UnlessCancelled(uiFrame.Hide(*screen))) : Task<>();
}

} // namespace KV
