#pragma once

#include <limits>
#include <memory>
#include <vector>

namespace Engine
{

class Component;
class Living;
class Scope;
class TypeInfo;

/// What the scenes must know of a component class. There is one of these for each class, made at first use.
class ComponentType
{
public:
    using Maker = std::shared_ptr<Component> (*)();

    /// The callbacks that the class has a version of; the others are never called and cost nothing.
    struct Callbacks
    {
        bool Start, FixedUpdate, Update, LateUpdate, OnParentChanged;
    };

    ComponentType(Maker make, Callbacks callbacks, bool isTransform, bool isScope, bool wantsServices)
        : Make(make), Has(callbacks), IsTransform(isTransform), IsScope(isScope), WantsServices(wantsServices)
    {}

    const Maker Make; // null for an abstract class
    const Callbacks Has;
    const bool IsTransform;
    const bool IsScope;
    const bool WantsServices; // it has a Construct(…)

    // Null until the class is registered:

    mutable const TypeInfo* Description = nullptr;
    mutable void (*Inject)(Scope& scope, Living& component) = nullptr;

    /// The T inside a component of exactly this type, or null. An answer is found once and then remembered.
    template <class T>
    T* Cast(Component& component) const;

private:
    static constexpr int Unknown = std::numeric_limits<int>::max(), None = Unknown - 1;

    static int NewTarget();

    template <class T>
    static inline const int target = NewTarget();

    int Remember(int target, const Component& component, const void* found) const;

    mutable std::vector<int> places; // by target: the bytes from the component to the T
};

} // namespace Engine
