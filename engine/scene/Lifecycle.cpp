/*
 * Drives the callbacks of components: switching on leads to OnCreated and OnEnabled, the frame
 * steps to Start and the updates, and ending to OnDisabled and OnDestroyed. A change of a tree
 * first flips the flags of its objects and gathers their components, and only then calls them, so
 * the callbacks meet a tree whose flags are settled. EndLater merely queues; EndAll does the work
 * at the Destroy step and frees the memory last.
 */
#include "engine/scene/Lifecycle.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/host/Application.h"
#include "engine/scene/SceneState.h"
#include "engine/scene/ScopeComponent.h"

namespace Engine
{

Lifecycle& Lifecycle::Current()
{
    return Application::Current().Shared<Lifecycle>();
}

Lifecycle::Lifecycle()
{
    Application& application = Application::Current();
    steps = {application.On(FrameStep::FixedStart, [this] { StartNew(); }),
             application.On(FrameStep::FixedUpdate, [this] { Update(fixedUpdates, &Component::FixedUpdate); }),
             application.On(FrameStep::Update, [this] { Update(updates, &Component::Update); }),
             application.On(FrameStep::LateUpdate, [this] { Update(lateUpdates, &Component::LateUpdate); }),
             application.On(FrameStep::Destroy, [this] { EndAll(); })};
}

void Lifecycle::Call(Component& component, Callback callback)
{
    LogErrors([&] { (component.*callback)(); }, &component);
}

// ---- Updates

void Lifecycle::StartNew()
{
    starts.Walk(starts.Close(), [this](Component& component) {
        // Both of these come before the call, so a component that fails in Start or switches
        // itself off there isn't started twice.
        starts.Remove(component);
        component.isStarted = true;
        Call(component, &Component::Start);
    });
}

void Lifecycle::Update(UpdateList& list, Callback callback)
{
    const std::size_t count = list.Close(); // what the starts switch on joins in the next phase
    StartNew();
    list.Walk(count, [callback](Component& component) { Call(component, callback); });
}

// ---- Switching on and off

void Lifecycle::Refresh(SceneObject& root)
{
    if (root.ShouldBeActive() == root.isActive) return;
    if (root.isActive) return Sleep(root);
    try
    {
        // Scopes are built while the tree still sleeps, before this wakes any component in it.
        BuildScopes(std::array{&root});
    }
    catch (...)
    {
        // Takes the switch back, so that a tree whose scope failed doesn't count as switched on
        // while it sleeps.
        root.isSwitchedOn = false;
        throw;
    }
    Components components(*this);
    // Asked again, in case building a scope has already woken the tree or switched it off.
    if (root.ShouldBeActive() && !root.isActive) Switch(root, true, components);
    Wake(components);
}

void Lifecycle::Wake(SceneState& scene)
{
    BuildScopes(scene.Roots);
    scene.IsAwake = true;
    Components components(*this);
    for (SceneObject* root : scene.Roots)
        if (root->ShouldBeActive() && !root->isActive) Switch(*root, true, components);
    Wake(components);
}

void Lifecycle::Wake(const Components& components)
{
    // Two passes, so that OnEnabled can rely on OnCreated having run across the tree. Callbacks
    // may switch further trees: their lists lie above this one on the shared stack and are gone
    // when they return.
    components.Each([](Component& component) { Create(component); });
    components.Each([this](Component& component) { SwitchOn(component); });
}

void Lifecycle::Sleep(SceneObject& root)
{
    Components components(*this);
    Switch(root, false, components);
    components.Each([this](Component& component) { SwitchOff(component); });
}

/// An outer scope comes before those below it. What it puts below the tree still sleeps, and may bring further ones.
template <class Roots>
void Lifecycle::BuildScopes(const Roots& roots)
{
    // Searches from the top after each build, because a build may add objects with scopes of their
    // own.
    const auto next = [&]() -> ScopeComponent* {
        for (const SceneObject* root : roots)
            if (ScopeComponent* scope = FindUnbuiltScope(*root)) return scope;
        return nullptr;
    };
    while (ScopeComponent* scope = next())
        scope->Build();
}

ScopeComponent* Lifecycle::FindUnbuiltScope(const SceneObject& root)
{
    // Scopes below an object that is switched off wait until it is switched on.
    if (!root.isSwitchedOn || root.isEnding) return nullptr;
    for (const auto& component : root.components)
        if (component->type->IsScope)
            if (auto* scope = component->As<ScopeComponent>(); !scope->isBuilt) return scope;
    for (const SceneObject* child : root.children)
        if (ScopeComponent* scope = FindUnbuiltScope(*child)) return scope;
    return nullptr;
}

void Lifecycle::EndScopes(const SceneObject& root)
{
    std::vector<ScopeComponent*> scopes;
    root.GetAllInChildren<ScopeComponent>(scopes, Inactive::Include);
    for (ScopeComponent* scope : scopes)
        scope->EndServices();
}

/// Finds the components of all objects that follow the root, parents before children.
void Lifecycle::Switch(SceneObject& root, bool isActive, Components& found)
{
    root.isActive = isActive;
    for (const auto& component : root.components)
        found.Add(*component);
    // A child that is switched off hides its whole subtree, even objects that are switched on
    // themselves.
    for (SceneObject* child : root.children)
        if (child->isSwitchedOn && !child->isEnding) Switch(*child, isActive, found);
}

void Lifecycle::Refresh(Component& component)
{
    if (component.IsActive())
        SwitchOn(component);
    else
        SwitchOff(component);
}

void Lifecycle::Welcome(Component& component)
{
    if (component.type->IsScope) component.As<ScopeComponent>()->Build();
    Create(component);
    SwitchOn(component);
}

void Lifecycle::Create(Component& component)
{
    // A component of a sleeping object is created later, when the tree wakes.
    if (component.isCreated || component.isEnding || !component.object->isActive) return;
    component.isCreated = true;
    Call(component, &Component::OnCreated);
}

// These two look again at the switches: an earlier callback may have thrown them.

void Lifecycle::SwitchOn(Component& component)
{
    if (component.isOn || !component.isCreated || !component.IsActive()) return;
    component.isOn = true;
    const auto& has = component.type->Has;
    // It joins the lists before OnEnabled, so that SwitchOff can take it out again if that
    // callback switches it off. isStarted keeps Start from running again when the component is
    // switched on anew.
    if (has.Start && !component.isStarted) starts.Add(component);
    if (has.FixedUpdate) fixedUpdates.Add(component);
    if (has.Update) updates.Add(component);
    if (has.LateUpdate) lateUpdates.Add(component);
    Call(component, &Component::OnEnabled);
}

void Lifecycle::SwitchOff(Component& component)
{
    if (!component.isOn || component.IsActive()) return;
    component.isOn = false;
    for (UpdateList* list : {&starts, &fixedUpdates, &updates, &lateUpdates})
        list->Remove(component);
    Call(component, &Component::OnDisabled);
}

void Lifecycle::ParentChanged(SceneObject& root)
{
    const bool wasActive = root.isActive;
    Refresh(root);
    // Only a tree that was awake both before and after the move is told about it.
    if (!wasActive || !root.isActive) return;
    Components components(*this);
    Switch(root, true, components);
    components.Each([](Component& component) {
        if (component.isOn && component.type->Has.OnParentChanged) Call(component, &Component::OnParentChanged);
    });
}

// ---- The end

void Lifecycle::EndLater(SceneObject& object)
{
    if (std::exchange(object.isDoomed, true)) return;
    doomed.push_back({.Object = &object});
}

void Lifecycle::EndLater(Component& component)
{
    if (component.type->IsTransform)
        throw InvalidOperationError("An object can't be without its transform: destroy the object.");
    if (std::exchange(component.isDoomed, true)) return;
    doomed.push_back({.Part = &component});
}

void Lifecycle::EndLater(SceneState& scene)
{
    if (std::exchange(scene.IsDoomed, true)) return;
    doomed.push_back({.Scene = &scene});
}

void Lifecycle::EndAll()
{
    for (std::size_t i = 0; i < doomed.size(); i++)
    {
        // Copied, and reached by index, since callbacks may call EndLater, which can move the
        // vector's elements. What they add is ended in this same loop.
        const Doomed next = doomed[i];
        if (next.Object) End(*next.Object);
        if (next.Part) End(*next.Part);
        if (next.Scene) End(*next.Scene);
    }
    doomed.clear();
    // Only now, because the list holds bare pointers, and one of them may name an object that has
    // already ended with its parent.
    remains.Free();
}

void Lifecycle::End(SceneObject& root)
{
    if (root.IsDestroyed()) return;
    root.isEnding = true;
    Refresh(root);
    EndScopes(root);
    // OnDestroyed runs while the tree is still whole; Take dissolves it afterwards. If a callback
    // adds a component to an object already passed, pass 1 tells the old ones, pass 2 the new one,
    // and pass 3 finds none and ends the loop.
    while (TellEnd(root)) // a callback may have added something
        ;
    remains.Take(root);
    remains.CancelWaits();
}

void Lifecycle::End(SceneState& scene)
{
    // Ending a root has to take it out of Roots, or this loop wouldn't stop.
    while (scene.Roots.Size() > 0)
        End(scene.Roots[0]);
    Ownership::End(scene);
    SceneEnded.Raise(scene);
}

void Lifecycle::End(Component& component)
{
    if (component.IsDestroyed()) return;
    component.isEnding = true;
    SwitchOff(component);
    if (component.type->IsScope) component.As<ScopeComponent>()->EndServices();
    if (!std::exchange(component.isTold, true)) Call(component, &Component::OnDestroyed);

    auto& siblings = component.object->components;
    // Looked up after the callbacks, which may have changed the list. The pointer is moved out
    // before the erase, so that the memory lives on in the remains until Free.
    const auto place = std::ranges::find(siblings, &component, &std::shared_ptr<Component>::get);
    std::shared_ptr<Component> memory = std::move(*place);
    siblings.erase(place);
    remains.Take(std::move(memory));
    remains.CancelWaits();
}

bool Lifecycle::TellEnd(SceneObject& object)
{
    bool hasTold = false;
    object.isEnding = true;
    for (std::size_t i = 0; i < object.components.size(); i++)
    {
        Component& component = *object.components[i];
        if (std::exchange(component.isTold, true)) continue;
        Call(component, &Component::OnDestroyed);
        hasTold = true;
    }
    for (int i = 0; i < object.children.Size(); i++)
        hasTold |= TellEnd(object.children[i]);
    return hasTold;
}

void Lifecycle::EndReplaced(std::shared_ptr<Component> transform)
{
    remains.Take(std::move(transform));
    remains.CancelWaits();
}

} // namespace Engine
