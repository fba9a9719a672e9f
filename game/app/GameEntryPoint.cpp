/*
 * Runs the start of the game as a list of steps, built first and then awaited behind the load
 * screen. Start lets StartAsync go, which pauses audio, settles LoadAsync and lifts the pause
 * whatever came of it. LoadAsync shows the screen, hands the steps to the runner and takes the
 * screen down again. The stage of a participant decides between which fixed steps it runs, and so
 * what is ready for it. Dispose cancels the lifetime whose token the load watches.
 */
#include "game/app/GameEntryPoint.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/ClassName.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/debug/DebugPanel.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "game/campaign/StartGameplayScreen.h"
#include "game/campaign/menu/BottomMenu.h"
#include "game/common/WireboxProvider.h"
#include "game/core/publisher/MoravelInitCommand.h"
#include "game/core/publisher/WaitMoravelInitCommand.h"
#include "game/hangar/ammo/AmmoPopup.h"
#include "game/hangar/ammo/AmmoScreen.h"
#include "game/hangar/levels/PlayerLevelUpScreen.h"
#include "game/hangar/vehicles/HangarScreen.h"
#include "game/hud/GameplayScreen.h"
#include "game/levels/GameResultScreen.h"
#include "game/pvp/leagues/PvpLeagueChangeScreen.h"
#include "game/pvp/leagues/PvpLeagueScreen.h"
#include "game/pvp/leagues/PvpLeaguesScreen.h"
#include "game/pvp/screens/PvpScreen.h"
#include "game/pvp/screens/PvpSearchScreen.h"

#include <algorithm>

namespace KV
{

namespace
{

// The name is logged before the work begins, so it is in the log even when the call throws.
Task<> LoadOne(IGameEntryPointLoadable& loadable)
{
    Log::Info("<b>Load</b> " + std::string(ShortClassName(loadable)));
    return loadable.OnEntryPointLoading();
}

} // namespace

GameEntryPoint::GameEntryPoint(Scope& scope, All<IGameEntryPointLoadable> loadHeap, CommandsFactory& commands,
                               AnalyticsService& analytics, UIFrame& uiFrame, IViewFactory& viewFactory,
                               GameLoadScreenViewModel& loadScreenViewModel, LevelLoadFlow& levelLoadFlow,
                               ILevelSetupProvider& levelSetupProvider, PersistenceManager& persistenceManager,
                               AudioManager& audioManager, LocalizationManager& localizationManager,
                               std::shared_ptr<UIConfig> uiConfig)
    : scope(scope), loadHeap(std::move(loadHeap)), commands(commands), analytics(analytics), uiFrame(uiFrame),
      viewFactory(viewFactory), loadScreenViewModel(loadScreenViewModel), levelLoadFlow(levelLoadFlow),
      levelSetupProvider(levelSetupProvider), persistenceManager(persistenceManager), audioManager(audioManager),
      localizationManager(localizationManager), uiConfig(std::move(uiConfig))
{}

void GameEntryPoint::Initialize()
{
    // The provider holds the scope globally from here until Dispose clears it.
    WireboxProvider::SetRootContainer(scope);
}

void GameEntryPoint::Start()
{
    // Nobody awaits the load here: Start returns while it goes on, and only the lifetime can end
    // it early.
    Forget(StartAsync(), this);
}

void GameEntryPoint::Dispose()
{
    // An error from cancelling must not keep the two calls below from running, or the audio would
    // stay paused and the provider would keep a scope that is going away.
    LogErrors([this] { lifetime.Cancel(); });
    audioManager.UnpauseAll(*this);
    WireboxProvider::Clear();
}

Task<> GameEntryPoint::StartAsync()
{
    audioManager.PauseAll(*this);
    Application::Current().TargetFrameRate = 61; // a frame more than screens show: none of theirs stays empty
    // Settle keeps a failure as a value, so the clean-up below runs in any case. Rethrow passes
    // the failure on at the end.
    const Outcome<> outcome = co_await Settle(LoadAsync());
    // After a full load LoadAsync has lifted the pause already. This call serves the loads that
    // failed or were cancelled, and the pause is keyed by this object in each place.
    audioManager.UnpauseAll(*this);
    // Scripts are released after a failed load too, but not once Dispose has cancelled the
    // lifetime.
    if (!lifetime.IsCancelled()) DebugPanel::Current().HoldsScript = false;
    outcome.Rethrow();
}

Task<> GameEntryPoint::LoadAsync()
{
    const Token token = lifetime.GetToken();
    // The claim is a local of the coroutine, so it lasts through all steps and ends with every
    // co_return or throw below.
    const Subscription claim = levelLoadFlow.Claim();
    const Ref<GameLoadScreen> screen = viewFactory.Create<GameLoadScreen>();
    // Unlike the windows in RegisterViews, which may be missing, this one is needed to go on.
    if (!screen) throw InvalidOperationError("The load screen has no file.");
    uiFrame.Register(*screen);
    // A cancelled wait leaves quietly, here and below: StartAsync then sees an outcome without an
    // error.
    if (!co_await UnlessCancelled(uiFrame.ShowPanel<GameLoadScreen>(loadScreenViewModel))) co_return;

    const Progress progress = [this](float value) { loadScreenViewModel.Progress.Set(value); };
    if (!co_await EntryPointLoadRunner::RunAsync(CreateLoadingSteps(), progress, token)) co_return;
    // Unscaled time keeps the hold as long as configured, even if the game's time is slowed or
    // stopped.
    if (!co_await UnlessCancelled(Delay(uiConfig->LoadScreenCompletedHoldDuration, token, Time::Unscaled))) co_return;
    // Hide gets no token, so a cancellation during it may go unnoticed. The token is therefore
    // asked once more before the screen is destroyed.
    if (!co_await UnlessCancelled(uiFrame.Hide<GameLoadScreen>()) || token.IsCancelled()) co_return;

    // The frame must forget the screen before its object goes, or it would keep a view that is
    // destroyed.
    uiFrame.Unregister(*screen);
    Destroy(screen->Object());
    audioManager.UnpauseAll(*this);
    // Reached only by a load that came through whole; failed and cancelled ones aren't counted.
    analytics.TrackApplicationLoad();
}

// Only builds the list: the participants are chosen and sorted now, but their work starts when the
// runner calls the steps. The steps capture this object, which must outlive them.
GameEntryPoint::Steps GameEntryPoint::CreateLoadingSteps()
{
    Steps steps;
    // Wraps work that has nothing to await into a step that returns a finished task, so that all
    // steps have one type.
    const auto atOnce = [](auto work) {
        return [work] {
            work();
            return Task<>();
        };
    };
    AddStageSteps(steps, EntryPointLoadStage::Prepare);
    // Only sets the publisher's start going. A later step waits for it, so what stands between
    // must not count on its being done.
    steps.push_back(atOnce([this] { commands.Create<MoravelInitCommand>()->Execute(); }));
    AddStageSteps(steps, EntryPointLoadStage::BeforeMoravel);
    // The views are created in the next step, when localization is ready.
    steps.push_back([this] { return localizationManager.WaitForInitialization(); });
    steps.push_back(atOnce([this] { RegisterViews(); }));
    steps.push_back([this] { return commands.Create<WaitMoravelInitCommand>()->ExecuteAsync(); });
    AddStageSteps(steps, EntryPointLoadStage::AfterMoravel);
    AddStageSteps(steps, EntryPointLoadStage::BeforeSaveLoad);
    // Whatever must not be overwritten by the save belongs to AfterSaveLoad or later.
    steps.push_back(atOnce([this] { persistenceManager.Load(); }));
    AddStageSteps(steps, EntryPointLoadStage::AfterSaveLoad);
    AddStageSteps(steps, EntryPointLoadStage::BeforeLevelLoad);
    // The choice is passed as a function, so the level is resolved inside the flow, after the save
    // is loaded, and not while this list is built.
    steps.push_back([this] {
        const auto choose = [this] { return levelSetupProvider.ResolveLevelSetup(); };
        return levelLoadFlow.LoadAsync(choose, loadScreenViewModel, {}, lifetime.GetToken());
    });
    AddStageSteps(steps, EntryPointLoadStage::AfterLevelLoad);
    AddStageSteps(steps, EntryPointLoadStage::BeforeGame);
    return steps;
}

/// A step for each participant, by priority, and otherwise in the order of the registrations.
void GameEntryPoint::AddStageSteps(Steps& steps, EntryPointLoadStage stage)
{
    std::vector<IGameEntryPointLoadable*> participants;
    for (IGameEntryPointLoadable& loadable : loadHeap)
        if (loadable.Stage() == stage) participants.push_back(&loadable);
    // Lower numbers go first. Priorities 5, 0, 5 in the order of registration run as 0, the first
    // 5, the second 5; an unstable sort could swap the equal ones.
    std::ranges::stable_sort(participants, {}, &IGameEntryPointLoadable::Priority);
    for (IGameEntryPointLoadable* loadable : participants)
        steps.push_back([loadable] { return LoadOne(*loadable); });
}

/// The windows that are there from the start, as far as they have a file. FindOrCreate makes all others at their first
/// use.
void GameEntryPoint::RegisterViews()
{
    Register<LevelLoadScreen, StartGameplayScreen, GameplayScreen, HangarScreen, AmmoScreen, AmmoPopup,
             PlayerLevelUpScreen, WinGameScreen, LoseGameScreen, PvpScreen, PvpSearchScreen, PvpLeagueScreen,
             PvpLeagueChangeScreen, PvpLeagueDemotionScreen, PvpLeaguesScreen, BottomMenu>();
}

// The fold creates and registers the views one by one, from left to right, and skips those for
// which the factory gives null.
template <class... Views>
void GameEntryPoint::Register()
{
    const auto add = [this](UIView* view) {
        if (view) uiFrame.Register(*view);
    };
    (add(viewFactory.Create<Views>()), ...);
}

} // namespace KV
