#pragma once

#include "engine/inject/Roles.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIFrame.h"
#include "game/common/CancellationScope.h"

namespace KV
{

class ScenesManager;

/// Base of who looks after a scene that one sees behind some windows in place of the level. It is loaded once, and
/// sleeps unless one of those windows is in charge of the screen; the last window decides. Until that window has come
/// and all of the scene is there, one sees the last picture of what was there before.
class WindowSceneController : public Living, public IInitializable, public IDisposable
{
public:
    WindowSceneController(std::string sceneName, Scope& scope, UIFrame& uiFrame, ScenesManager& scenes)
        : sceneName(std::move(sceneName)), scope(scope), uiFrame(uiFrame), scenes(scenes)
    {}

    void Initialize() override;
    void Dispose() override;

protected:
    /// Whether one sees the scene behind it.
    virtual bool IsShownBehind(const UIView& window) const = 0;

    /// Whether more than its voxels is there, which are waited for anyway.
    virtual bool IsComplete(const Scene&) const { return true; }

    /// InvalidOperationError when there is no such scene. Who asks again once it is there gets the same one; don't ask
    /// while it is still loading.
    Task<Scene> LoadAsync();

    Token Lifetime() const { return lifetime.GetToken(); }

private:
    void FollowWindows();
    Task<> ShowAsync(bool wasCovered, Token token);
    void SetCamerasActive(bool value);

    const std::string sceneName;
    Scope& scope;
    UIFrame& uiFrame;
    ScenesManager& scenes;

    CancellationScope lifetime;
    Subscription windows;
    Scene scene;
    bool isShown = false;
    bool isCovered = false; // by a window without any scene behind it
    std::optional<CancellationScope> switching;
};

} // namespace KV
