/*
 * Completes and saves a won level as soon as the outcome is latched, then runs the closing
 * sequence once the gameplay has finished. That sequence hides the interface, shows the result,
 * makes the no-ads offer, may ask for a rating, shows an interstitial and loads the next level.
 * One token, cancelled by Dispose, runs through its awaited steps.
 */
#include "game/campaign/FinishLevelSystem.h"

#include "engine/async/Combine.h"
#include "game/core/adverts/TryShowInterstitialCommand.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/rating/RateUsController.h"
#include "game/core/save/PersistenceManager.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/levels/LevelsDataManager.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/meta/rewards/BattleRewardsService.h"
#include "game/shop/offers/NoAdsOfferCommands.h"

namespace KV
{

void FinishLevelSystem::OnGameplayOutcomeLatched(MatchOutcome outcome)
{
    if (outcome != MatchOutcome::PlayerWon) return;
    levels.CompleteCurrentLevel();
    persistence.Save();
}

void FinishLevelSystem::OnGameplayFinished(MatchOutcome outcome)
{
    // The flag is never reset, so one instance runs the sequence at most once.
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
    // An error from the popup is logged here and does not keep the next level from loading.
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
    const std::optional<BattleRewardSnapshot> receipt = rewards.LastCompleted();
    // Without a completed reward there is nothing to show, and the sequence goes on with the
    // offers.
    if (!receipt) co_return;
    const std::shared_ptr<GameResultScreenViewModel> result = results.Create();
    result->Initialize(*receipt);
    co_await Transit(hasWon ? uiFrame.Show<WinGameScreen>(result) : uiFrame.Show<LoseGameScreen>(result), token);
    // A cancelled wait has two causes. If the token was cancelled, this throws and ends the
    // sequence; otherwise only the window was closed, and the sequence goes on.
    if (!co_await UnlessCancelled(PresentAsync(result, token))) token.ThrowIfCancelled();
    co_await Transit(uiFrame.HideAll(), token);
}

Task<> FinishLevelSystem::PresentAsync(std::shared_ptr<GameResultScreenViewModel> result, Token token)
{
    // Not awaited, so the player can go on before the experience has finished playing.
    Forget(result->PlayExperienceAsync(token), this);
    co_await result->WaitForCompletionAsync(token);
}

} // namespace KV
