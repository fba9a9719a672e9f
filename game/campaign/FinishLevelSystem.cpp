#include "game/campaign/FinishLevelSystem.h"

#include "engine/async/Waits.h"
#include "game/core/adverts/TryShowInterstitialCommand.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/rating/RateUsController.h"
#include "game/core/save/PersistenceManager.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/levels/GameResultScreen.h"
#include "game/levels/LevelsDataManager.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/shop/offers/NoAdsOfferCommands.h"

#include <algorithm>

namespace KV
{

namespace
{

int PaidCoins(const std::optional<BattleRewardSnapshot>& battle)
{
    if (!battle) return 0;
    const auto coins = std::ranges::find(battle->Resources, ItemType::SoftCurrency, &ItemValue::Item);
    return coins == battle->Resources.end() ? 0 : coins->Value;
}

} // namespace

void FinishLevelSystem::OnGameplayOutcomeLatched(MatchOutcome outcome)
{
    if (outcome != MatchOutcome::PlayerWon) return;
    levels.CompleteCurrentLevel();
    persistence.Save();
}

void FinishLevelSystem::OnGameplayFinished(MatchOutcome outcome)
{
    if (std::exchange(isFinishing, true)) return;
    const Token token = lifetime.GetToken();
    Forget(LoadAgainOnFailure(RunAsync(outcome == MatchOutcome::PlayerWon, token), commands, token), this);
}

/// The last step ends this very level, so nobody waits for it here.
Task<> FinishLevelSystem::RunAsync(bool hasWon, Token token)
{
    co_await Transit(uiFrame.HideAll(), token);
    co_await ShowResultAsync(hasWon, token);
    co_await commands.Create<TryShowNoAdsOfferCommand>()
        ->BeforeFirstInterstitial()
        ->WithCancellation(token)
        ->ExecuteAsync();
    LogErrors([this] { rating.TryShowRateUsPopup(); }, this);
    co_await commands.Create<TryShowInterstitialCommand>()
        ->WithPlacement(AdsPlacement::LevelEnd)
        ->WithCancellation(token)
        ->ExecuteAsync();
    commands.Create<LoadNextLevelCommand>()->Execute();
}

/// Ends when the player goes on, or when something else has closed the window.
Task<> FinishLevelSystem::ShowResultAsync(bool hasWon, Token token)
{
    const auto result = std::make_shared<GameResultScreenViewModel>(PaidCoins(rewards.LastCompleted()));
    co_await Transit(hasWon ? uiFrame.Show<WinGameScreen>(result) : uiFrame.Show<LoseGameScreen>(result), token);
    const auto isOver = [this, result, completion = result->WaitForCompletionAsync()] {
        return completion.IsDone() ||
               std::ranges::find(uiFrame.Path(), result, &UIFrame::Entry::ViewModel) == uiFrame.Path().end();
    };
    co_await WaitUntil(isOver, token);
    co_await Transit(uiFrame.HideAll(), token);
}

} // namespace KV
