/*
 * Puts one chest at a time on a stage and turns the events of its animation into moments that can
 * be awaited. The controller looks for the stage when it has none and hands out presentations.
 * Play places the chest and ties its events to completion sources, and WaitAsync waits for one of
 * these with a time limit. The destructor drops the subscriptions, clears the stage and completes
 * what is still open, so that no waiter hangs.
 */
#include "game/meta/chests/ChestStage.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"
#include "game/common/scenes/SceneUtils.h"

#include <fmt/format.h>

namespace KV
{

ChestActor& ChestStageScene::Place(ChestActor& prefab)
{
    Clear();
    current = Instantiate(prefab, {.Parent = &chestRoot->Object()});
    landing = current->Landed.Subscribe([this] { chestLanded.Raise(); });
    return *current;
}

void ChestStageScene::Clear()
{
    if (current) Destroy(current->Object());
    current = nullptr;
}

ChestStagePresentation::~ChestStagePresentation()
{
    moments.clear();
    if (stage) stage->Clear();
    for (CompletionSource<>* moment : {&struck, &burst, &opened})
        moment->TrySetResult();
}

void ChestStagePresentation::Play()
{
    // The second test covers a presentation without a stage, where moments stays empty after the
    // first call.
    if (!moments.empty() || struck.IsAnswered()) return;
    if (!stage || !prefab)
    {
        for (CompletionSource<>* moment : {&struck, &burst, &opened})
            moment->TrySetResult();
        return;
    }
    ChestActor& chest = stage->Place(*prefab);
    moments.push_back(chest.Struck.Subscribe([this] { struck.TrySetResult(); }));
    moments.push_back(chest.Burst.Subscribe([this] { burst.TrySetResult(); }));
    moments.push_back(chest.Opened.Subscribe([this] { opened.TrySetResult(); }));
}

Task<bool> ChestStagePresentation::WaitAsync(Task<> moment, std::string name, Token token)
{
    constexpr double patience = 8; // seconds of the player's time
    CancellationSource timer = CancellationSource::Linked({token});
    const int first =
        co_await WhenAny(std::move(moment), UnlessCancelled(Delay(patience, timer.GetToken(), Time::Unscaled)));
    timer.Cancel();
    // Cancelling the token also ends the delay through the linked source, so first can be 1
    // without a timeout. That is why this check precedes the error.
    if (token.IsCancelled()) co_return false;
    if (first == 1) Log::Error(fmt::format("[ChestStage] The chest did not report that it had {}.", name));
    co_return true;
}

Task<std::shared_ptr<ChestStagePresentation>> ChestStageController::CreatePresentationAsync(const ChestConfig& chest)
{
    const std::shared_ptr<ChestActor> prefab = chest.StagePrefab;
    if (!stage)
    {
        if (!finding) finding = FindStageAsync();
        const Outcome<> found = co_await Settle(Task<>(*finding));
        finding.reset();
        // A failed search leaves stage empty. The presentation is made all the same, and its Play
        // then completes every moment at once.
        if (found.IsFailed()) Log::Exception(found.Failure(), this);
    }
    co_return std::make_shared<ChestStagePresentation>(stage, prefab);
}

Task<> ChestStageController::FindStageAsync()
{
    ChestStageScene* const found = SceneUtils::TryGetRootComponent<ChestStageScene>(co_await LoadAsync());
    if (!found) throw InvalidOperationError("[ChestStage] ChestStudio has no ChestStageScene at its top.");
    stage = *found;
}

} // namespace KV
