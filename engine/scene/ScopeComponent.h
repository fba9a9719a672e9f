#pragma once

#include "engine/inject/Builder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Template.h"

namespace Engine
{

/// Carries a container of services that lives as long as its object: a level, a battle's vehicle, a camera rig. Derived
/// classes register in Configure. It is built before anything around it is created, below the nearest scope above it,
/// and offers itself to its services, under its class and as ScopeComponent.
class ScopeComponent : public Component
{
public:
    /// Throws while there is none, before it was built and after its end.
    Scope& Services() const { return *scope; }

    bool IsResolvable() const { return !IsDestroyed() && scope; }

    virtual void Configure(Builder&) {}

    /// Switches the object off, ends the container, then destroys the object.
    void Dispose();

private:
    friend class Lifecycle;
    friend SceneObject& MakeChildScope(ScopeComponent&, const SceneObject&, const ComponentType&, Scope::Install);

    Scope& FindParent() const;
    void Build();
    void EndServices();

    Ref<Scope> scope;
    Ref<Scope> parent; // given by whoever made it; otherwise the nearest one above
    Scope::Install install;
    bool isBuilt = false; // or being built

    BOOST_DESCRIBE_CLASS(ScopeComponent, (Component), (), (), ())
};

/// The scene in which what a scope makes belongs: that of the nearest scope with an object, or else the active one.
Scene SceneOf(Scope& scope);

SceneObject& MakeChildScope(ScopeComponent& parent, const SceneObject& model, const ComponentType& type,
                            Scope::Install install);

/// A copy of the template below the parent's object, whose scope is built at once. `install` adds registrations after
/// those of the component, which is added where the template has none. An error in the build ends the copy and reaches
/// the caller.
template <std::derived_from<ScopeComponent> T = ScopeComponent, class Model>
T& CreateChildScope(ScopeComponent& parent, const Template<Model>& model, Scope::Install install = {})
{
    if (!model) ThrowNoTemplate();
    return *MakeChildScope(parent, TopOf(*model), ComponentTypeOf<T>(), std::move(install)).template Get<T>();
}

// Services that are components. They get their `Construct` before any of their roles is called. Those that are made
// here stand in the scene of the scope's object and go with the scope.

/// One that exists already, on the object or below, inactive ones included.
template <class T>
Registered<T> AddFound(Builder& builder, SceneObject& top);

/// One on a new object of its own.
template <std::derived_from<Component> T>
Registered<T> AddOnNewObject(Builder& builder, std::string name, Lifetime lifetime = Lifetime::Singleton);

/// One on a new copy of a template, below `parent` or at the top of the scene.
template <class T>
Registered<T> AddCopy(Builder& builder, Template<T> model, Ref<SceneObject> parent = {},
                      Lifetime lifetime = Lifetime::Singleton);

SceneObject& MakeSleeping(Scope& scope, std::string name);
[[noreturn]] void ThrowNotFound(const SceneObject& top, const std::type_info& type);

template <class T>
Registered<T> AddFound(Builder& builder, SceneObject& top)
{
    return builder.Make<T>([top = Ref(top)](Scope& scope) -> T& {
        T* found = top->GetInChildren<T>(Inactive::Include);
        if (!found) ThrowNotFound(*top, typeid(T));
        InjectComponent(scope, ComponentPart(*found));
        return *found;
    });
}

template <std::derived_from<Component> T>
Registered<T> AddOnNewObject(Builder& builder, std::string name, Lifetime lifetime)
{
    return builder.Make<T>(
        [name = std::move(name)](Scope& scope) {
            SceneObject& object = MakeSleeping(scope, name);
            T& component = PrepareNew(object, [&]() -> T& {
                T& added = object.Add<T>();
                if constexpr (Injectable<T>) scope.Inject(added);
                object.SetActive(true);
                return added;
            });
            return Lent<T>{component, [object = Ref(object)] { Destroy(object); }};
        },
        lifetime);
}

template <class T>
Registered<T> AddCopy(Builder& builder, Template<T> model, Ref<SceneObject> parent, Lifetime lifetime)
{
    return builder.Make<T>(
        [model = std::move(model), parent](Scope& scope) {
            T& copy = *Instantiate(model, {.Parent = parent.Get(), .In = SceneOf(scope), .Services = &scope});
            return Lent<T>{copy, [object = Ref(ComponentPart(copy).Object())] { Destroy(object); }};
        },
        lifetime);
}

} // namespace Engine
