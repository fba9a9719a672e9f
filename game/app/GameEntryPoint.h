/*
 * Declares the object that carries the start of the game and holds the services it needs.
 * Initialize, Start and Dispose are its outer calls; behind Start, StartAsync awaits LoadAsync,
 * which runs the list from CreateLoadingSteps. The services are held by reference and must outlive
 * the object, and its coroutines with it.
 */
#pragma once

#include "engine/inject/All.h"
#include "engine/inject/Roles.h"
#include "engine/inject/Scope.h"
#include "engine/ui/UIFrame.h"
#include "game/core/analytics/AnalyticsService.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/commands/CommandsFactory.h"
#include "game/core/localization/LocalizationManager.h"
#include "game/core/save/PersistenceManager.h"
#include "game/core/startup/IGameEntryPointLoadable.h"
#include "game/hud/IViewFactory.h"
#include "game/hud/LoadScreens.h"
#include "game/hud/UIConfig.h"
#include "game/levels/ILevelSetupProvider.h"
#include "game/levels/LevelLoadFlow.h"

#include <functional>
#include <vector>

namespace KV
{

/// Starts the game behind the load screen: partners, progress, and the first level, with all that take part in between.
/// When the level fails the load screen offers another try; when something else does it stays, and the log says why.
class GameEntryPoint : public Living, public IInitializable, public IStartable, public IDisposable
{
public:
    GameEntryPoint(Scope& scope, All<IGameEntryPointLoadable> loadHeap, CommandsFactory& commands,
                   AnalyticsService& analytics, UIFrame& uiFrame, IViewFactory& viewFactory,
                   GameLoadScreenViewModel& loadScreenViewModel, LevelLoadFlow& levelLoadFlow,
                   ILevelSetupProvider& levelSetupProvider, PersistenceManager& persistenceManager,
                   AudioManager& audioManager, LocalizationManager& localizationManager,
                   std::shared_ptr<UIConfig> uiConfig);

    void Initialize() override;
    void Start() override;
    // May come in the middle of a load: it cancels the lifetime and lifts the audio pause.
    void Dispose() override;

private:
    using Steps = std::vector<std::function<Task<>()>>;

    // The frame around LoadAsync, which restores audio after success, failure and cancellation
    // alike.
    Task<> StartAsync();
    // Ends without an error when cancelled, so a normal end doesn't prove that the game is loaded.
    Task<> LoadAsync();
    Steps CreateLoadingSteps();
    void AddStageSteps(Steps& steps, EntryPointLoadStage stage);
    void RegisterViews();
    // The body stands in the source file, which is enough as long as only RegisterViews there uses
    // it.
    template <class... Views>
    void Register();

    // Needed only to be handed to the provider in Initialize.
    Scope& scope;
    // Walked once for each of the eight stages; a participant whose stage has no AddStageSteps
    // call would never run.
    All<IGameEntryPointLoadable> loadHeap;
    CommandsFactory& commands;
    AnalyticsService& analytics;
    UIFrame& uiFrame;
    IViewFactory& viewFactory;
    GameLoadScreenViewModel& loadScreenViewModel;
    LevelLoadFlow& levelLoadFlow;
    ILevelSetupProvider& levelSetupProvider;
    PersistenceManager& persistenceManager;
    AudioManager& audioManager;
    LocalizationManager& localizationManager;
    std::shared_ptr<UIConfig> uiConfig;

    // Its token goes to the runner, the closing hold and the level flow. Dispose cancels it.
    CancellationSource lifetime;
};

} // namespace KV
