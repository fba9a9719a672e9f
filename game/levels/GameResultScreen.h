#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/core/ObservableCollection.h"
#include "engine/data/LocalizedString.h"
#include "engine/inject/Factory.h"
#include "engine/ui/UIView.h"
#include "game/hud/items/RewardContentViewModel.h"
#include "game/hud/widgets/RewardedAdButtonViewModel.h"
#include "game/meta/profile/PlayerInfoViewModel.h"
#include "game/meta/rewards/BattleRewardsService.h"

namespace KV
{

class RestrictionsProcessor;

/// What a battle has brought. All of it was granted when the battle was settled; this shows it, and offers more of it
/// for an advert. Made for one result:
///
///     result->Initialize(receipt);
///     co_await frame.Show<WinGameScreen>(result);
///     co_await result->PlayExperienceAsync(token);
///     co_await result->WaitForCompletionAsync(token);
class GameResultScreenViewModel : public ViewModel
{
public:
    using Factory = Engine::Factory<GameResultScreenViewModel>;

    GameResultScreenViewModel(BattleRewardsService& battleRewards, const RewardContentViewModelFactory& tiles,
                              const PlayerInfoViewModel::Factory& playerInfos,
                              const RewardedAdButtonViewModelFactory& adverts, AdsDataManager& ads,
                              const RestrictionsProcessor& restrictions);

    void Initialize(const BattleRewardSnapshot& receipt);

    /// Ends when the player has seen what he got; cancelled when the window went before.
    Task<> WaitForCompletionAsync(Token token);

    /// Lets the bar of experience fill, once.
    Task<> PlayExperienceAsync(Token token);

    /// Behind what the battle has paid.
    void AddExtraReward(std::shared_ptr<RewardContentViewModel> reward);

    ObservableCollection<RewardContentViewModel> Rewards;
    Observable<std::shared_ptr<PlayerInfoViewModel>> PlayerInfo;
    Command<> Claim;
    Observable<std::shared_ptr<RewardedAdButtonViewModel>> RewardedAdButton;
    Observable<bool> ShowClaimButton, ShowRewardedButton;
    Observable<int> RewardMultiplier, EarnedExperience;
    ReadOnly<LocalizedString> BonusTitle =
        Map(RewardMultiplier, [](int times) { return LocalizedString("@Game/GetMore").With(times); });
    Observable<bool> ShowExperience{false};

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetResourceRewards(const BattleRewardSnapshot& receipt);
    void SetButtonsVisible(bool claim, bool rewarded);
    void PrepareGrantingAnimations();
    bool IsRewardedAvailable() const;
    void HandleClaim();
    void HandleRewarded();

    Task<> MultiplyAsync(Token activity);
    Task<> PresentRewardsAsync(Token activity);

    BattleRewardsService& battleRewards;
    const RewardContentViewModelFactory& tiles;
    const PlayerInfoViewModel::Factory playerInfos;
    const RewardedAdButtonViewModelFactory& adverts;
    AdsDataManager& ads;
    const RestrictionsProcessor& restrictions;

    std::string battleId;
    int previousLevel = 0;
    int resourceCount = 0; // of the first tiles, which are the battle's own; extra rewards follow
    std::int64_t previousExperience = 0;
    bool isExperiencePresented = false, areRewardsPresented = false, isBusy = false;
    CompletionSource<> completion;

    BOOST_DESCRIBE_CLASS(GameResultScreenViewModel, (ViewModel),
                         (Rewards, PlayerInfo, Claim, RewardedAdButton, ShowClaimButton, ShowRewardedButton,
                          RewardMultiplier, EarnedExperience, BonusTitle, ShowExperience),
                         (), ())
};

class WinGameScreen : public Window<GameResultScreenViewModel>
{};

class LoseGameScreen : public Window<GameResultScreenViewModel>
{};

} // namespace KV
