#pragma once

#include "engine/core/Math.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <optional>

namespace Engine
{

class Scope;

/// A sleeping tree from one of our own files, whose top object carries a T: a component, an interface of one, or the
/// SceneObject itself. It is an asset: everybody shares the one tree, and its objects keep their ids for the whole run.
/// It can be looked into before it is used.
///
///     Template<HudView> hud = assets.Load<HudView>("UI/HudView");
///     Ref<HudView> view = Instantiate(hud, {.Services = &scope});
template <class T>
using Template = std::shared_ptr<T>;

/// Where a copy goes. Without a parent it stands at the top of the scene, without both in the active scene.
struct Placing
{
    bool Active = true; // or as the template says; false: it sleeps until somebody switches it on
    SceneObject* Parent = nullptr;
    bool KeepWorld = false;            // the template's pose counts in the world, not below the parent
    std::optional<Vec3> Position = {}; // in the world, like the rotation
    std::optional<Quaternion> Rotation = {};
    Scene In = {};
    Scope* Services = nullptr; // from which its components get theirs before it wakes: see InjectHierarchy
};

/// The component that is known as a T, perhaps by an interface.
template <class T>
Component& ComponentPart(T& part)
{
    if constexpr (std::derived_from<T, Component>)
        return part;
    else
        return dynamic_cast<Component&>(part);
}

/// The object of a template, whatever it is known as.
template <class T>
SceneObject& TopOf(T& part)
{
    if constexpr (std::is_same_v<T, SceneObject>)
        return part;
    else
        return ComponentPart(part).Object();
}

/// What was authored, copied; no run-time state. References inside the tree point into the copy, assets are shared.
SceneObject& CopyObject(const SceneObject& model, const Placing& placing = {});

/// The same, and gives the copy of this component.
Component& CopyComponent(const Component& model, const Placing& placing = {});

template <class T>
    requires std::is_polymorphic_v<T> // a Template itself is none
Ref<T> Instantiate(T& model, const Placing& placing = {})
{
    if constexpr (std::is_same_v<T, SceneObject>)
        return CopyObject(model, placing);
    else
        return CopyComponent(ComponentPart(model), placing).template As<T>();
}

[[noreturn]] void ThrowNoTemplate();

template <class T>
Ref<T> Instantiate(const Template<T>& model, const Placing& placing = {})
{
    if (!model) ThrowNoTemplate();
    return Instantiate(*model, placing);
}

/// Calls the component's `Construct(…)`, if it has one.
void InjectComponent(Scope& scope, Component& component);

/// Calls `Construct(…)` of every component on the object and below, inactive ones too. Works before and after waking.
void InjectHierarchy(Scope& scope, SceneObject& top);

} // namespace Engine
