#pragma once

#include "engine/async/Cancellation.h"
#include "engine/core/Living.h"
#include "engine/inject/Scope.h"
#include "engine/scene/ComponentType.h"
#include "engine/scene/Scene.h"

#include <array>
#include <boost/describe/class.hpp>
#include <concepts>
#include <string>

namespace Engine
{

class SceneObject;
class ScopeComponent;
class Transform;
template <class T>
class Marks;

/// A piece of behaviour or data on a scene object, made by `object.Add<T>()`. Derived classes override the callbacks
/// that they need; those that they don't override cost nothing:
///
///     class Spinner : public Component
///     {
///     public:
///         float Speed = 90;
///
///         void Update() override { … }
///     };
///
/// Members that are described can be set in templates and scenes: see Template.h. Their names there are those here.
///
/// Callbacks may create, destroy, move and switch anything, this component included. An error that leaves one is logged
/// with the component, and the frame goes on.
class Component : public Living
{
public:
    SceneObject& Object() const { return *object; }

    const ComponentType& Type() const { return *type; }

    /// The object's.
    const std::string& Name() const;
    Transform& GetTransform() const;
    Scene GetScene() const;

    /// The component's own switch.
    bool IsEnabled() const { return isEnabled; }

    void SetEnabled(bool value);

    /// Switched on, and so are its object and everything above that.
    bool IsActive() const;

    /// Cancelled at the very end, after OnDestroyed: for waits that make no sense without the component.
    Token DestroyToken();

    /// This component as a T, which may be any class or interface, or null. Far cheaper than dynamic_cast.
    template <class T>
    T* As();

    /// Another component of the same object, or null: needs SceneObject.h.
    template <class T>
    T* Get() const;

    /// Asked by the registry of types.
    template <class T>
    static const ComponentType& FactsOf();

    /// Once, when the object is active for the first time, and before OnEnabled of all that wakes with it.
    virtual void OnCreated() {}

    /// The component became active. Each call is matched by one of OnDisabled.
    virtual void OnEnabled() {}

    virtual void OnDisabled() {}

    /// Once, before the first update of any kind.
    virtual void Start() {}

    /// In each fixed step of the battle, before physics.
    virtual void FixedUpdate() {}

    virtual void Update() {}

    virtual void LateUpdate() {}

    /// The active object, or one above it, got another parent.
    virtual void OnParentChanged() {}

    /// The last callback. It also comes to components that were never active and so haven't heard of OnCreated.
    virtual void OnDestroyed() {}

    static constexpr bool IsPartOfAssets = true; // of templates
    static void Mark(Marks<Component>& marks);

protected:
    Component() = default;
    ~Component() override = default;

private:
    friend class Lifecycle;
    friend class Remains;
    friend class SceneObject;
    friend class TreeCopy;
    friend class UpdateList;

    const ComponentType* type = nullptr;
    SceneObject* object = nullptr;
    std::shared_ptr<SceneObject> ownerMemory; // after the end: the name and pose of the object stay readable
    std::unique_ptr<CancellationSource> end;  // made when somebody asks for its token
    std::array<int, 4> places{};              // in the update lists
    bool isEnabled = true;
    bool isCreated = false; // OnCreated was called
    bool isOn = false;      // OnEnabled was called, OnDisabled not yet
    bool isStarted = false;
    bool isDoomed = false; // waits for its end
    bool isEnding = false; // will never be active again
    bool isTold = false;   // OnDestroyed was called

    BOOST_DESCRIBE_CLASS(Component, (), (SetEnabled), (), (isEnabled))
};

template <class T>
T* Component::As()
{
    return type->Cast<T>(*this);
}

template <class T>
T* ComponentType::Cast(Component& component) const
{
    const int known = target<T>;
    int place = known < static_cast<int>(places.size()) ? places[known] : Unknown;
    if (place == Unknown) place = Remember(known, component, dynamic_cast<const T*>(&component));
    return place == None ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(&component) + place);
}

// Whether T or a base below Component has its own version of a callback. Where it can't be seen, it is one.
#define ENGINE_OVERRIDES(callback)                                                                                     \
    !requires {                                                                                                        \
        { &T::callback } -> std::same_as<void (Component::*)()>;                                                       \
    }

template <class T>
const ComponentType& ComponentTypeOf()
{
    ComponentType::Maker make = nullptr;
    if constexpr (!std::is_abstract_v<T>) make = []() -> std::shared_ptr<Component> { return std::make_shared<T>(); };
    static const ComponentType type(
        make,
        ComponentType::Callbacks{.Start = ENGINE_OVERRIDES(Start),
                                 .FixedUpdate = ENGINE_OVERRIDES(FixedUpdate),
                                 .Update = ENGINE_OVERRIDES(Update),
                                 .LateUpdate = ENGINE_OVERRIDES(LateUpdate),
                                 .OnParentChanged = ENGINE_OVERRIDES(OnParentChanged)},
        std::derived_from<T, Transform>, std::derived_from<T, ScopeComponent>, requires { &T::Construct; });
    return type;
}

#undef ENGINE_OVERRIDES

template <class T>
const TypeInfo& TypeOf();

template <class T>
const ComponentType& Component::FactsOf()
{
    const ComponentType& type = ComponentTypeOf<T>();
    type.Description = &TypeOf<T>();
    type.Inject = InjectorOf<T>();
    return type;
}

} // namespace Engine
