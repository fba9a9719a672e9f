/*
 * Leads the player through the end of a battle: it shows what was earned, lets the player claim it
 * or first enlarge it with an advert, and tells a waiting caller when the rewards were presented.
 * Initialize comes before enabling, because OnEnabled uses the level and experience it stores. A
 * claim goes straight to PresentRewardsAsync; the advert's way goes through MultiplyAsync, which
 * rebuilds the tiles and then joins the same path. `isBusy` keeps the two apart, and `completion`
 * carries the end to WaitForCompletionAsync.
 */
#include "game/levels/GameResultScreen.h"

#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "game/core/restrictions/RestrictionsProcessor.h"

namespace KV
{

namespace
{

/// Both together; an OverflowError when that is more than anybody can hold.
int Sum(const ItemValue& resource, const std::vector<ItemValue>& bonus)
{
    // Added up in 64 bits, so that 2,000,000,000 and 200,000,000 reach the check below as their
    // true sum instead of wrapping round.
    std::int64_t sum = resource.Value;
    for (const ItemValue& more : bonus)
        if (more.Item == resource.Item) sum += more.Value;
    if (sum > std::numeric_limits<int>::max()) throw OverflowError("A battle can't pay as much.");
    return static_cast<int>(sum);
}

} // namespace

GameResultScreenViewModel::GameResultScreenViewModel(BattleRewardsService& battleRewards,
                                                     const RewardContentViewModelFactory& tiles,
                                                     const PlayerInfoViewModel::Factory& playerInfos,
                                                     const RewardedAdButtonViewModelFactory& adverts,
                                                     AdsDataManager& ads, const RestrictionsProcessor& restrictions)
    : battleRewards(battleRewards), tiles(tiles), playerInfos(playerInfos), adverts(adverts), ads(ads),
      restrictions(restrictions)
{}

void GameResultScreenViewModel::Initialize(const BattleRewardSnapshot& receipt)
{
    battleId = receipt.BattleId;
    previousLevel = receipt.PreviousLevel;
    previousExperience = receipt.PreviousExperience;
    // With no level from before the battle, or nothing earned, there is no movement to show, so it
    // counts as shown from the start.
    isExperiencePresented = previousLevel < 1 || receipt.Experience < 1;
    EarnedExperience.Set(receipt.Experience);
    ShowExperience.Set(receipt.Experience > 0);
    RewardMultiplier.Set(receipt.Multiplier);
    RewardedAdButton.Set(adverts.CreateForOperation(
        BattleRewardsService::BonusPlacement, [this] { return IsRewardedAvailable(); }, [this] { HandleRewarded(); }));
    SetResourceRewards(receipt);
    const bool hasBonus = !receipt.BonusGranted && !receipt.BonusResources.empty();
    SetButtonsVisible(true, hasBonus && restrictions.IsPassed(ads.Config().RewardMultiplierRestrictions));
}

void GameResultScreenViewModel::SetResourceRewards(const BattleRewardSnapshot& receipt)
{
    // Resource tiles fill the first `resourceCount` places of Rewards, and extra rewards follow.
    // With two resources and one extra, the first two go, the extra moves to the front, and the
    // new tiles are inserted before it.
    for (; resourceCount > 0; resourceCount--)
    {
        const std::shared_ptr<RewardContentViewModel> tile = Rewards[0];
        // OnEnabled and OnDisabled reach just the tiles in the list at that time, so one that
        // leaves or joins in between is switched here.
        if (IsEnabled()) tile->Disable();
        Rewards.Remove(tile);
    }
    for (const ItemValue& resource : receipt.Resources)
    {
        const int amount = receipt.BonusGranted ? Sum(resource, receipt.BonusResources) : resource.Value;
        if (amount < 1) continue;
        const auto tile = tiles.Create(std::make_shared<InventoryItemContent>(resource.Item, amount));
        if (IsEnabled()) tile->Enable();
        Rewards.Insert(static_cast<std::size_t>(resourceCount++), tile);
    }
}

void GameResultScreenViewModel::AddExtraReward(std::shared_ptr<RewardContentViewModel> reward)
{
    if (IsEnabled()) reward->Enable();
    Rewards.Add(std::move(reward));
}

void GameResultScreenViewModel::SetButtonsVisible(bool claim, bool rewarded)
{
    ShowClaimButton.Set(claim);
    ShowRewardedButton.Set(rewarded);
    // Before enabling this stays false even for a visible button; OnEnabled sets it again from
    // ShowClaimButton.
    Claim.CanExecute().Set(claim && IsEnabled());
}

void GameResultScreenViewModel::PrepareGrantingAnimations()
{
    for (const auto& reward : Rewards)
        reward->PrepareGrantingAnimation();
}

void GameResultScreenViewModel::OnEnabled()
{
    const std::shared_ptr<PlayerInfoViewModel> info = playerInfos.Create();
    PlayerInfo.Set(info);
    info->Enable();
    if (!isExperiencePresented) info->PrepareExperienceAnimation(previousLevel, previousExperience);
    WhileEnabled(Claim.Subscribe([this] { HandleClaim(); }));
    Claim.CanExecute().Set(ShowClaimButton.Value());
    for (const auto& reward : Rewards)
        reward->Enable();
    // Once the rewards were presented, enabling the screen again leaves the tiles as they are.
    if (!areRewardsPresented) PrepareGrantingAnimations();
}

void GameResultScreenViewModel::OnDisabled()
{
    Claim.CanExecute().Set(false);
    PlayerInfo.Value()->Disable();
    for (const auto& reward : Rewards)
        reward->Disable();
    // Releases whoever still waits when the screen goes away before the rewards were presented.
    completion.TrySetCancelled();
}

Task<> GameResultScreenViewModel::WaitForCompletionAsync(Token token)
{
    return Abandonable(completion.GetTask(), std::move(token));
}

Task<> GameResultScreenViewModel::PlayExperienceAsync(Token token)
{
    if (isExperiencePresented || !IsEnabled()) co_return;
    // Set before the wait, so a second call returns at once, both during the animation and after a
    // cancelled one.
    isExperiencePresented = true;
    const std::shared_ptr<PlayerInfoViewModel> info = PlayerInfo.Value();
    const CancellationSource playing = CancellationSource::Linked({token, Activity()});
    // The info is held by the closure, so the cancellation reaches the one that played even if
    // PlayerInfo has been replaced since.
    co_await Finally(info->PlayExperienceAnimationAsync(playing.GetToken()),
                     [info] { info->CancelExperienceAnimation(); });
}

bool GameResultScreenViewModel::IsRewardedAvailable() const
{
    return IsEnabled() && !isBusy && ShowRewardedButton.Value() &&
           battleRewards.EvaluateBonus(battleId) == RequirementResult::Succeeded;
}

void GameResultScreenViewModel::HandleClaim()
{
    if (isBusy || !ShowClaimButton.Value()) return;
    SetButtonsVisible(false, false);
    Forget(PresentRewardsAsync(Activity()), this);
}

void GameResultScreenViewModel::HandleRewarded()
{
    if (!IsEnabled() || isBusy || !ShowRewardedButton.Value()) return;
    Forget(MultiplyAsync(Activity()), this);
}

/// Whatever becomes of the advert, the player can go on.
Task<> GameResultScreenViewModel::MultiplyAsync(Token activity)
{
    isBusy = true;
    // Settle turns a failure or a cancellation into a value, so `isBusy` is reset in these cases
    // too; an exception here would leave both buttons without effect.
    const auto claimed = co_await Settle(Abandonable(battleRewards.ClaimBonusAsync(battleId), activity));
    isBusy = false;
    if (activity.IsCancelled()) co_return;
    if (claimed.IsFailed()) Log::Exception(claimed.Failure(), this);
    if (!claimed.HasValue() || claimed.Value() != RequirementResult::Succeeded)
    {
        // The claim stays open, but the bonus isn't offered a second time.
        SetButtonsVisible(true, false);
        co_return;
    }
    SetButtonsVisible(false, false);
    // A fresh snapshot is needed because the tiles were built from the receipt before the bonus.
    // Once it says the bonus is granted, 100 and a bonus of 100 of the same item show as 200.
    SetResourceRewards(battleRewards.GetSnapshot(battleId));
    // OnEnabled prepared the old tiles; these are new.
    PrepareGrantingAnimations();
    co_await PresentRewardsAsync(activity);
}

Task<> GameResultScreenViewModel::PresentRewardsAsync(Token activity)
{
    isBusy = true;
    co_await PlayGrantingAnimations({Rewards.begin(), Rewards.end()}, activity);
    isBusy = false;
    // A presentation that was cut off doesn't count, so the next enabling prepares the tiles
    // again.
    if (activity.IsCancelled()) co_return;
    areRewardsPresented = true;
    completion.TrySetResult();
}

} // namespace KV
