#pragma once

#include "engine/core/Ref.h"

#include <string>
#include <vector>

namespace Engine
{

class SceneObject;
class SceneState;

/// One of the scenes that stand side by side. A value: the default one means none, and once its scene is unloaded it is
/// no longer valid, but still equal to itself.
class Scene
{
public:
    Scene() = default;

    /// It exists, though it may still be loading.
    bool IsValid() const { return static_cast<bool>(state); }

    /// All of it is there and has woken.
    bool IsLoaded() const;

    /// 0 for none; never used again in a run.
    int Id() const { return state.InstanceId(); }

    /// Empty when not valid.
    std::string Name() const;

    /// The top objects in their order. A copy: they may be moved while it is walked.
    std::vector<SceneObject*> Roots() const;

    /// Makes an active object: the last of the top objects, or of the parent's children. Throws ObjectDisposedError
    /// when the scene or the parent is gone.
    SceneObject& Create(std::string name) const;
    SceneObject& Create(std::string name, SceneObject& parent) const;

    bool operator==(const Scene& other) const { return state == other.state; }

private:
    friend class SceneObject;
    friend class SceneLoad;
    friend class Scenes;

    explicit Scene(SceneState* state);

    Ref<SceneState> state;
};

} // namespace Engine

template <>
struct std::hash<Engine::Scene>
{
    std::size_t operator()(const Engine::Scene& scene) const noexcept { return static_cast<std::size_t>(scene.Id()); }
};
