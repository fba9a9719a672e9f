/*
 * Runs one level's opening as a single coroutine: Start launches it, it waits for the player where
 * restrictions allow a start screen, and then it hands over to the gameplay of the level entry
 * point. Two members link it to RequestStart: isReady says whether a request counts at this
 * moment, and startRequested resumes the waiting coroutine. The token of lifetime goes into the
 * waits, so that Dispose can cancel the run at whichever stage it stands.
 */
#include "game/campaign/StartGameplaySystem.h"

#include "game/campaign/LevelStartCommandQueue.h"
#include "game/campaign/MissionLevelMode.h"
#include "game/core/GameConfig.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/restrictions/RestrictionsProcessor.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hud/UIFrameExtensions.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LoadLevelCommands.h"
#include "game/meta/chests/DailyChestCommands.h"
#include "game/shop/offers/NoAdsOfferCommands.h"

namespace KV
{

StartGameplaySystem::StartGameplaySystem(UIFrame& uiFrame, LevelStartCommandQueue& popups,
                                         StartGameplayScreenViewModel& startScreen, const GameConfig& gameConfig,
                                         const RestrictionsProcessor& restrictions, LevelEntryPoint& levelEntryPoint,
                                         CommandsFactory& commands, const MissionLevelMode& level,
                                         AnalyticsService& analytics)
    : uiFrame(uiFrame), popups(popups), startScreen(startScreen), gameConfig(gameConfig), restrictions(restrictions),
      levelEntryPoint(levelEntryPoint), commands(commands), level(level), analytics(analytics)
{}

void StartGameplaySystem::Start()
{
    analytics.TrackLevelInit(level.LevelNumber());
    const Token token = lifetime.GetToken();
    Forget(LoadAgainOnFailure(RunAsync(token), commands, token), this);
}

void StartGameplaySystem::Dispose()
{
    isReady.Set(false);
    startScreen.SetStartAllowed(false); // it may stand a little longer than its level
    lifetime.Cancel();
}

void StartGameplaySystem::RequestStart()
{
    if (!isReady.Value()) return;
    // Cleared before the result is set, since that may resume the coroutine; a second tap finds
    // false and returns above.
    isReady.Set(false);
    startRequested.TrySetResult();
}

Task<> StartGameplaySystem::RunAsync(Token token)
{
    // Where this is skipped, isReady stays false for the whole level and RequestStart does
    // nothing.
    if (restrictions.IsPassed(gameConfig.StartGameplayScreenRestrictions)) co_await WaitForPlayerAsync(token);
    co_await Finally(levelEntryPoint.RunGameplayAsync(token), [this] { startScreen.LetGo(); });
}

Task<> StartGameplaySystem::WaitForPlayerAsync(Token token)
{
    co_await Transit(uiFrame.Show<StartGameplayScreen>(startScreen), token);
    co_await popups.RunAsync({commands.Create<ShowPlayerLevelUpCommand>()->WithCancellation(token),
                              commands.Create<TryShowNoAdsOfferCommand>()->WithCancellation(token),
                              commands.Create<TryShowDailyChestCommand>()->WithCancellation(token)},
                             token);
    // Comes after the popups have run through, so that the battle can't be started from beneath
    // one of them.
    startScreen.SetStartAllowed(true);
    isReady.Set(true);
    co_await Abandonable(startRequested.GetTask(), token);
}

} // namespace KV
