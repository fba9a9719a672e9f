#pragma once

#include "engine/async/CompletionSource.h"
#include "engine/inject/Roles.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIFrame.h"
#include "game/common/CancellationScope.h"
#include "game/hud/IHidesLevel.h"
#include "game/meta/chests/ChestsConfig.h"

namespace KV
{

class ScenesManager;

/// For windows behind which one sees a chest on its stage.
class IShowsChests : public IHidesLevel
{};

/// The top of the stage's scene.
class ChestStageScene : public Component
{
public:
    /// In the place of the one before.
    ChestActor& Place(ChestActor& prefab);
    void Clear();

private:
    Ref<Transform> chestRoot;
    Ref<ChestActor> current;
    AuthoredEvent chestLanded;
    Subscription landing;

    BOOST_DESCRIBE_CLASS(ChestStageScene, (Component), (), (), (chestRoot, chestLanded))
};

/// One chest on the stage, until this goes. Each of its moments can be awaited: true to go on, also when the chest
/// never told of it, and false when the token was cancelled. Without a stage all moments have come at once.
class ChestStagePresentation : public Living
{
public:
    ChestStagePresentation(Ref<ChestStageScene> stage, std::shared_ptr<ChestActor> prefab)
        : stage(std::move(stage)), prefab(std::move(prefab))
    {}

    ~ChestStagePresentation() override;

    /// Once.
    void Play();

    Task<bool> WaitStruckAsync(Token token) const
    {
        return WaitAsync(struck.GetTask(), "been struck by lightning", token);
    }

    Task<bool> WaitBurstAsync(Token token) const { return WaitAsync(burst.GetTask(), "burst open", token); }

    Task<bool> WaitOpenedAsync(Token token) const { return WaitAsync(opened.GetTask(), "opened", token); }

private:
    static Task<bool> WaitAsync(Task<> moment, std::string name, Token token);

    Ref<ChestStageScene> stage;
    std::shared_ptr<ChestActor> prefab;
    CompletionSource<> struck, burst, opened;
    std::vector<Subscription> moments;
};

/// Loads the stage when the first chest is opened, and wakes it while a window stands before it.
class ChestStageController : public Living, public IInitializable, public IDisposable
{
public:
    ChestStageController(Scope& scope, UIFrame& uiFrame, ScenesManager& scenes)
        : scope(scope), uiFrame(uiFrame), scenes(scenes)
    {}

    void Initialize() override;
    void Dispose() override;

    /// For this chest. A stage that can't be loaded is logged, and the next chest tries again.
    Task<std::shared_ptr<ChestStagePresentation>> CreatePresentationAsync(const ChestConfig& chest);

private:
    Task<> LoadAsync();
    void FollowWindows();

    Scope& scope;
    UIFrame& uiFrame;
    ScenesManager& scenes;
    Scene scene;
    Ref<ChestStageScene> stage;
    std::optional<Task<>> loading; // for all who ask meanwhile
    bool isShown = false;
    Subscription windows;
    CancellationScope lifetime;
};

} // namespace KV
