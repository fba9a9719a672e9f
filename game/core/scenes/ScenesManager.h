#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/scene/Scene.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <memory>
#include <vector>

namespace KV
{

/// Puts scenes to sleep and wakes them, so that hangar, level and chest stage stay loaded side by side and only one of
/// them runs and is seen. Whatever is made for a scene names it: "in the active scene" may be beside a sleeping one.
class ScenesManager : public Living
{
public:
    /// Scenes that aren't loaded are ignored. A cancelled token throws before anything changes.
    Task<> SetSceneActiveAsync(Scene scene, bool active, Token cancellation = {});

    /// Makes it the active scene. If it was asleep, everything stands where it did, in the same order; then those who
    /// prepare it have their turn, one after another.
    Task<> ActivateSceneAsync(Scene scene, Token cancellation = {});

    void DeactivateScene(const Scene& scene);

    /// False only while it sleeps.
    bool IsSceneActive(const Scene& scene) const;

    /// Called whenever a scene was woken. The task is awaited before the next handler is called.
    using ActivationHandler = std::function<Task<>(Scene scene, Token cancellation)>;
    Subscription OnSceneActivated(ActivationHandler handler);

private:
    std::vector<std::shared_ptr<ActivationHandler>> handlers;
};

} // namespace KV
