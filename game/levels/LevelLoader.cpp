/*
 * Swaps the current level scene for another one, loaded beside the main scene, and reports whether
 * it can be played. A load first unloads the old level, then loads and activates the new scene,
 * runs the level features and finally checks that LevelEntryPoint has made its battle. The fields
 * scene and entryPoint describe the present level and are cleared by unloading. A failure on the
 * way ends in false and another unload, so that no half-made level remains.
 */
#include "game/levels/LevelLoader.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/scene/Scenes.h"
#include "game/common/pooling/PoolingSystem.h"
#include "game/levels/LevelEntryPoint.h"
#include "game/levels/LevelScope.h"

#include <fmt/format.h>

namespace KV
{

LevelLoader::LevelLoader(Scope& scope, All<ILevelLoadFeature> features, VoxelParticlePool& debris)
    : currentScope(scope), features(std::move(features)), debris(debris), mainScene(SceneOf(scope))
{}

Subscription LevelLoader::HoldStart()
{
    // Each holder adds a lock and gives it back with its subscription. The loader holds one itself
    // during a load, and the level gets the same locker.
    loadingLocker.Lock();
    return Subscription([loader = Ref(*this)] {
        if (loader) loader->loadingLocker.Unlock();
    });
}

Task<bool> LevelLoader::TryLoadLevelAsync(ResolvedLevelSetup setup, Progress progress)
{
    // A second call during a load is turned away with false and leaves the running load alone.
    if (isLoading) co_return false;
    isLoading = true;
    const Subscription hold = HoldStart();
    // Settle turns errors and cancellation into an outcome, so isLoading is reset after a failed
    // load, too.
    const Outcome<bool> outcome = co_await Settle(LoadAsync(std::move(setup), std::move(progress)));
    if (outcome.IsFailed()) Log::Error("Unable to load level: " + DescribeError(outcome.Failure()));
    const bool isLoaded = outcome.HasValue() && outcome.Value();
    // A cancelled load has no scene any more: somebody has unloaded it, or the game ends.
    if (!isLoaded && !outcome.IsCancelled()) co_await TryUnloadCurrentLevelAsync();
    isLoading = false;
    co_return isLoaded;
}

Task<bool> LevelLoader::LoadAsync(ResolvedLevelSetup setup, Progress progress)
{
    if (!progress) progress = [](float) {};
    if (!co_await TryUnloadCurrentLevelAsync()) co_return false;
    modeType = setup.Mode->Type();
    progress(UnloadedProgress);
    if (!co_await LoadSceneAsync(setup, Range(progress, UnloadedProgress, SceneLoadedProgress))) co_return false;
    progress(SceneLoadedProgress);
    Scenes::Current().SetActive(scene);
    co_await LoadFeaturesAsync(Range(progress, SceneLoadedProgress, 1));
    // Gives the entry point time to run its Start, which creates the battle checked next; the wait
    // uses unscaled time, so a paused game does not stretch it.
    co_await Delay(WaitLevelInitTime, {}, Time::Unscaled);
    if (entryPoint && entryPoint->IsRuntimeReady()) co_return true;
    Log::Error(fmt::format("Scene {} did not create its gameplay runtime.", setup.LevelConfig->Id()));
    co_return false;
}

Task<bool> LevelLoader::LoadSceneAsync(ResolvedLevelSetup setup, Progress progress)
{
    const std::string name = setup.LevelConfig->Id();
    const auto install = [this, setup](ScopeComponent& component, Builder& builder) {
        auto* level = dynamic_cast<LevelScope*>(&component);
        if (!level) return;
        level->ConfigureLoadedLevel(builder, setup, loadingLocker);
        // The entry point can be fetched only once the level's container is built. It stays empty
        // if the scene has no LevelScope, which is then reported as a failed composition.
        builder.OnBuilt([this](Scope& services) { entryPoint = services.Get<LevelEntryPoint>(); });
    };
    const auto load = Scenes::Current().LoadAdditive(name, {.Parent = &currentScope, .Install = install});
    if (!load)
    {
        Log::Error(fmt::format("Unable to start loading scene {}.", name));
        co_return false;
    }
    // Kept before loading is done, so that a load which fails halfway can still be unloaded.
    scene = load->GetScene();
    while (!load->Done().IsDone())
    {
        progress(load->Progress());
        co_await NextFrame();
    }
    co_await load->Done();
    if (scene.IsLoaded() && entryPoint) co_return true;
    Log::Error(fmt::format("Scene {} did not complete its level composition.", name));
    co_return false;
}

Task<> LevelLoader::LoadFeaturesAsync(Progress progress)
{
    const auto count = static_cast<float>(features.Size());
    float done = 0;
    for (ILevelLoadFeature& feature : features)
    {
        // Each feature gets an equal share: with four of them, the second reports between 0.25 and
        // 0.5. Without features the loop, and so the division by zero, is skipped.
        co_await feature.LoadAsync(scene, Range(progress, done / count, (done + 1) / count));
        progress(++done / count);
    }
    progress(1);
}

Task<bool> LevelLoader::TryUnloadCurrentLevelAsync()
{
    const Outcome<> outcome = co_await Settle(UnloadAsync());
    if (outcome.IsCancelled()) throw Cancelled(); // the game ends: nothing is left to tidy up
    if (outcome.IsFailed()) Log::Error("Unable to unload level: " + DescribeError(outcome.Failure()));
    co_return outcome.HasValue();
}

Task<> LevelLoader::UnloadAsync()
{
    Scenes& scenes = Scenes::Current();
    // Cleared before the first wait, so nothing reaches for a level that is leaving.
    entryPoint = {};
    modeType.reset();
    if (scenes.Active() != mainScene) scenes.SetActive(mainScene);
    const Scene leaving = scene;
    if (leaving.IsLoaded())
    {
        SceneUnloading.Raise(leaving);
        PoolingSystem::PushAllRoots(leaving);
    }
    // Asks for a valid scene, not a loaded one, to catch a scene whose loading did not finish.
    if (leaving.IsValid()) co_await scenes.Unload(leaving);
    debris.ReleaseAll();
    if (scene == leaving) scene = {}; // else the next one has begun to load
}

} // namespace KV
