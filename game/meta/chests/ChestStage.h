#pragma once

#include "engine/async/CompletionSource.h"
#include "game/hud/IHidesLevel.h"
#include "game/hud/WindowSceneController.h"
#include "game/meta/chests/ChestsConfig.h"

namespace KV
{

/// For windows behind which one sees a chest on its stage.
class IShowsChests : public IShowsScene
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

/// Loads the stage when the first chest is opened.
class ChestStageController : public WindowSceneController
{
public:
    ChestStageController(Scope& scope, UIFrame& uiFrame, ScenesManager& scenes)
        : WindowSceneController("ChestStudio", scope, uiFrame, scenes)
    {}

    /// For this chest. A stage that can't be loaded is logged, and the next chest tries again.
    Task<std::shared_ptr<ChestStagePresentation>> CreatePresentationAsync(const ChestConfig& chest);

protected:
    bool IsShownBehind(const UIView& window) const override { return dynamic_cast<const IShowsChests*>(&window); }

private:
    Task<> FindStageAsync();

    Ref<ChestStageScene> stage;
    std::optional<Task<>> finding; // for all who ask meanwhile
};

} // namespace KV
