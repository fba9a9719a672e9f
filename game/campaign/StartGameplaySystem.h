#pragma once

#include "engine/inject/Roles.h"
#include "engine/ui/UIFrame.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class AnalyticsService;
class GameConfig;
class LevelEntryPoint;
class LevelStartCommandQueue;
class MissionLevelMode;
class RestrictionsProcessor;

/// Leads from a loaded level into its battle: start screen, what wants to be shown there, and the player's start. In
/// a career's first levels, which have no start screen, the battle begins by itself.
class StartGameplaySystem : public Living, public IPreBattle, public IStartable, public IDisposable
{
public:
    StartGameplaySystem(UIFrame& uiFrame, LevelStartCommandQueue& popups, StartGameplayScreenViewModel& startScreen,
                        const GameConfig& gameConfig, const RestrictionsProcessor& restrictions,
                        LevelEntryPoint& levelEntryPoint, CommandsFactory& commands, const MissionLevelMode& level,
                        AnalyticsService& analytics);

    const ReadOnly<bool>& IsPreBattleReady() const override { return isReady; }

    void RequestStart() override;

    const std::type_info& StartWindow() const override { return typeid(StartGameplayScreen); }

    void Start() override;
    void Dispose() override;

private:
    Task<> RunAsync(Token token);
    Task<> WaitForPlayerAsync(Token token);

    UIFrame& uiFrame;
    LevelStartCommandQueue& popups;
    StartGameplayScreenViewModel& startScreen;
    const GameConfig& gameConfig;
    const RestrictionsProcessor& restrictions;
    LevelEntryPoint& levelEntryPoint;
    CommandsFactory& commands;
    const MissionLevelMode& level;
    AnalyticsService& analytics;

    Observable<bool> isReady{false};
    CompletionSource<> startRequested;
    CancellationScope lifetime;
};

} // namespace KV
