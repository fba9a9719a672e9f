/*
 * Builds scene objects, keeps their place in the tree and works out whether they should be active.
 * Make gives an object its transform before anything else, and Attach puts other components behind
 * it. Join and Leave are the two halves of a move; only the top of a tree knows its scene, so what
 * is below finds it through State. MoveTo and SetActive end in Refresh, which calls on the
 * Lifecycle only if the active state has to change.
 */
#include "engine/scene/SceneObject.h"

#include "engine/core/Errors.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Lifecycle.h"
#include "engine/scene/SceneState.h"
#include "engine/scene/Transform.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

std::shared_ptr<SceneObject> SceneObject::Make(std::string name)
{
    return Make(std::move(name), ComponentTypeOf<Transform>());
}

std::shared_ptr<SceneObject> SceneObject::Make(std::string name, const ComponentType& transform)
{
    // Opens the protected constructor to make_shared.
    struct Made : SceneObject
    {
        explicit Made(std::string name) : SceneObject(std::move(name)) {}
    };

    auto object = std::make_shared<Made>(std::move(name));
    // The object owns itself, so callers may drop the returned pointer, as Scene::Create does.
    object->hold = object;
    // Not in the constructor: TakeTransform uses weak_from_this, which is empty until a shared_ptr
    // owns the object.
    object->Attach(transform);
    return object;
}

Scene SceneObject::GetScene() const
{
    return Scene(State());
}

SceneState* SceneObject::State() const
{
    const SceneObject* top = this;
    while (top->parent)
        top = top->parent;
    return top->scene;
}

void SceneObject::MoveTo(const Scene& target)
{
    if (parent) throw InvalidOperationError("Only an object without a parent can be moved to another scene.");
    SceneState* state = target.state.Get();
    if (!state) throw ArgumentError("The scene isn't valid.", "scene");
    if (state == scene) return;
    Leave();
    Join(nullptr, state);
    Refresh();
}

void SceneObject::SetActive(bool value)
{
    if (isSwitchedOn == value) return;
    isSwitchedOn = value;
    Refresh();
}

bool SceneObject::ShouldBeActive() const
{
    // One level is enough, since the parent's isActive already covers what is above it. The top of
    // a template has neither parent nor scene and so stays inactive.
    return isSwitchedOn && !isEnding && (parent ? parent->isActive : scene && scene->IsAwake);
}

/// Templates sleep without any application, so only a change concerns the lifecycle.
void SceneObject::Refresh()
{
    if (ShouldBeActive() != isActive) Lifecycle::Current().Refresh(*this);
}

void SceneObject::SetLayer(int value)
{
    if (value < 0 || value > 31) throw ArgumentOutOfRangeError("value", std::to_string(value));
    layer = value;
}

Component& SceneObject::Add(const ComponentType& type)
{
    // What the component needs is added first, with the needs of that in turn, so it stands before
    // the component in the list.
    if (type.Description) AddNeeds(type);
    Component& component = Attach(type);
    if (isActive) Lifecycle::Current().Welcome(component);
    return component;
}

Component* SceneObject::Get(const TypeInfo& type) const
{
    for (const auto& component : components)
        if (const TypeInfo* known = component->type->Description; known && known->Is(type)) return component.get();
    return nullptr;
}

void SceneObject::AddNeeds(const ComponentType& type)
{
    // Checked before the needs are added, so a refused component doesn't leave them behind.
    if (type.Description->IsOnlyOne() && Get(*type.Description))
        throw InvalidOperationError(fmt::format("\"{}\" can have only one {}.", name, type.Description->Name()));
    for (const TypeInfo* needed : type.Description->Needs())
        if (const ComponentType* missing = Get(*needed) ? nullptr : needed->Facts<ComponentType>()) Add(*missing);
}

Component& SceneObject::Attach(const ComponentType& type)
{
    if (!type.Make) throw InvalidOperationError("A component of an abstract class can't be made.");
    std::shared_ptr<Component> made = type.Make();
    Component& component = *made;
    // Only the address is kept, so the type must outlive the component.
    component.type = &type;
    component.object = this;
    if (type.IsTransform)
        TakeTransform(std::move(made));
    else
        components.push_back(std::move(made));
    return component;
}

/// The transform's memory stays with its object, and who keeps the transform keeps the object.
void SceneObject::TakeTransform(std::shared_ptr<Component> component)
{
    auto next = std::static_pointer_cast<Transform>(std::move(component));
    Ownership::SetScope(*next, weak_from_this());
    if (transform)
    {
        transform->Changed();
        next->CopyLocal(*transform);
        // From here on transform is the new one and next the old one. The new one also takes the
        // front of the list, where the transform has to be.
        std::swap(transform, next);
        components.front() = transform;
        if (State()) Lifecycle::Current().EndReplaced(std::move(next));
        transform->OnPlaced(Keeping::World);
    }
    else
        components.push_back(transform = std::move(next));
}

void SceneObject::Mark(Marks<SceneObject>& marks)
{
    marks[&SceneObject::isSwitchedOn].Named("Active");
}

// Null for a top without a scene, such as that of a template; Join and Leave then touch no list.
Siblings* SceneObject::GetSiblings() const
{
    return parent ? &parent->children : scene ? &scene->Roots : nullptr;
}

SceneObject* SceneObject::Child(std::string_view name) const
{
    const auto found = std::ranges::find(children, name, &SceneObject::name);
    return found == children.end() ? nullptr : *found;
}

void SceneObject::MoveBelow(SceneObject* newParent)
{
    if (isEnding) throw InvalidOperationError("The object is being destroyed and can't be moved any more.");
    if (newParent) newParent = &*Ref(*newParent); // below one that is gone, nobody would ever end it
    // Read before Leave, which clears it. Without a new parent the object becomes a top object of
    // the scene it was in.
    SceneState* state = newParent ? nullptr : State();
    Leave();
    Join(newParent, state);
}

void SceneObject::Join(SceneObject* newParent, SceneState* newScene)
{
    parent = newParent;
    scene = newScene;
    if (Siblings* siblings = GetSiblings()) siblings->Add(*this);
}

void SceneObject::Leave()
{
    // Before the fields are cleared, because GetSiblings finds the list through them.
    if (Siblings* siblings = GetSiblings()) siblings->Remove(*this);
    parent = nullptr;
    scene = nullptr;
}

void Destroy(Component& component)
{
    Lifecycle::Current().EndLater(component);
}

void Destroy(SceneObject& object)
{
    Lifecycle::Current().EndLater(object);
}

} // namespace Engine
