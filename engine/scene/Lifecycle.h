#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Remains.h"
#include "engine/scene/UpdateList.h"

#include <array>
#include <vector>

namespace Engine
{

/// Wakes, updates, switches off and ends components: everything that calls their callbacks. Known to this room only.
class Lifecycle
{
public:
    static Lifecycle& Current();

    Lifecycle();

    /// Brings a tree, or one component, in line with its switches after one of these has changed.
    void Refresh(SceneObject& root);
    void Refresh(Component& component);

    /// The same after the tree has moved.
    void ParentChanged(SceneObject& root);

    /// Wakes all that a loaded scene holds at once. An error of a container scope's build leaves it.
    void Wake(SceneState& scene);

    /// For a new component, whose object may have woken long ago.
    void Welcome(Component& component);

    void EndLater(SceneObject& object);
    void EndLater(Component& component);
    void EndLater(SceneState& scene);

    /// Ends whatever waits for it, and what the callbacks add to that.
    void EndAll();

    /// Ends a transform that another one has replaced.
    void EndReplaced(std::shared_ptr<Component> transform);

    /// All objects of the scene are gone.
    Event<SceneState&> SceneEnded;

private:
    using Callback = void (Component::*)();

    /// Those that one call has to visit. They lie on a stack that all calls share, because callbacks switch further
    /// objects: so switching allocates nothing.
    class Components
    {
    public:
        explicit Components(Lifecycle& lifecycle) : stack(lifecycle.visited), start(stack.size()) {}

        ~Components() { stack.resize(start); }

        Components(const Components&) = delete;
        Components& operator=(const Components&) = delete;

        void Add(Component& component) { stack.push_back(&component); }

        template <class Visit>
        void Each(Visit visit) const
        {
            for (std::size_t i = start, end = stack.size(); i < end; i++)
                visit(*stack[i]);
        }

    private:
        std::vector<Component*>& stack;
        const std::size_t start;
    };

    /// One of these.
    struct Doomed
    {
        SceneObject* Object = nullptr;
        Component* Part = nullptr;
        SceneState* Scene = nullptr;
    };

    static void Call(Component& component, Callback callback);

    static void Switch(SceneObject& root, bool isActive, Components& found);
    void Wake(const Components& components);
    void Sleep(SceneObject& root);
    static void Create(Component& component);
    void SwitchOn(Component& component);
    void SwitchOff(Component& component);

    void StartNew();
    void Update(UpdateList& list, Callback callback);

    template <class Roots>
    static void BuildScopes(const Roots& roots);
    static ScopeComponent* FindUnbuiltScope(const SceneObject& root);
    static void EndScopes(const SceneObject& root);

    void End(SceneObject& root);
    void End(Component& component);
    void End(SceneState& scene);
    static bool TellEnd(SceneObject& object);

    UpdateList starts{0}, fixedUpdates{1}, updates{2}, lateUpdates{3};
    std::vector<Component*> visited;
    std::vector<Doomed> doomed;
    Remains remains;
    std::array<Subscription, 5> steps;
};

} // namespace Engine
