#pragma once

#include "engine/inject/Recipe.h"

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

/// What the container must do while it still knows the type: the builder's templates, kept as thin as they can be.
namespace Engine
{

template <class From, class To>
void* CastObject(void* object)
{
    return static_cast<To*>(static_cast<From*>(object));
}

/// Whether the scope makes it without being asked.
template <class T>
inline constexpr bool HasCalledRole =
    std::is_base_of_v<IInitializable, T> || std::is_base_of_v<IPostInitializable, T> ||
    std::is_base_of_v<IStartable, T> || std::is_base_of_v<IFixedTickable, T> || std::is_base_of_v<ITickable, T> ||
    std::is_base_of_v<ILateTickable, T> || std::is_base_of_v<IPostLateTickable, T>;

/// The same object as a Role. Where only a base of the object's class may be known, the answer is found at run time.
template <class Role, bool IsExact, class T>
Role* AsRole(T& object)
{
    if constexpr (std::is_base_of_v<Role, T>)
        return &object;
    else if constexpr (!IsExact && std::is_polymorphic_v<T>)
        return dynamic_cast<Role*>(&object);
    else
        return nullptr;
}

template <bool IsExact, class T>
RolesPlayed RolesOf(T& object)
{
    return {
        .Initializable = AsRole<IInitializable, IsExact>(object),
        .PostInitializable = AsRole<IPostInitializable, IsExact>(object),
        .Startable = AsRole<IStartable, IsExact>(object),
        .FixedTickable = AsRole<IFixedTickable, IsExact>(object),
        .Tickable = AsRole<ITickable, IsExact>(object),
        .LateTickable = AsRole<ILateTickable, IsExact>(object),
        .PostLateTickable = AsRole<IPostLateTickable, IsExact>(object),
        .Disposable = AsRole<IDisposable, IsExact>(object),
    };
}

/// For `Add`.
template <class T>
NewObject MakeObject(Construction& construction)
{
    T* object = MakeNew<T>(construction);
    return {object, &DeleteObject<T>, AsRole<Living, true>(*object), RolesOf<true>(*object)};
}

template <class T>
void* WholeOf(T& object)
{
    if constexpr (std::is_polymorphic_v<T>)
        return dynamic_cast<void*>(&object);
    else
        return &object;
}

/// For `Make`, when the function hands over an object.
template <class T, class Made, class Deleter>
Service TakeOver(std::unique_ptr<Made, Deleter> made)
{
    if (!made) return {};
    Made& object = *made;
    return {
        .Object = static_cast<T*>(&object),
        .Whole = WholeOf(object),
        .Owner = std::shared_ptr<void>(std::move(made)),
        .Life = AsRole<Living, false>(object),
        .Roles = RolesOf<false>(object),
    };
}

/// For `Make`, when the function names an object that somebody else owns.
template <class T, class Found>
Service TakeOver(Found& object)
{
    return {
        .Object = static_cast<T*>(&object),
        .Whole = WholeOf(object),
        .Life = AsRole<Living, false>(object),
        .Roles = RolesOf<false>(object),
    };
}

template <class T, class Found>
Service TakeOver(Lent<Found> lent)
{
    Service service = TakeOver<T>(lent.Object);
    service.Return = std::move(lent.Return);
    return service;
}

template <class Result>
struct MadeObject
{
    using Type = std::remove_reference_t<Result>;
};

template <class T, class Deleter>
struct MadeObject<std::unique_ptr<T, Deleter>>
{
    using Type = T;
};

template <class T>
struct MadeObject<Lent<T>>
{
    using Type = T;
};

template <class Maker>
using MadeBy = typename MadeObject<std::invoke_result_t<Maker&, Scope&>>::Type;

/// How an object given by `Use` or `With` is kept, and under which type it is known.
template <class T>
struct Given
{
    using Type = T;

    static GivenValue Keep(T value)
    {
        auto owner = std::make_shared<T>(std::move(value));
        void* object = owner.get();
        return {&KeyOf<T>, object, std::move(owner)};
    }
};

template <class T>
struct Given<std::shared_ptr<T>>
{
    using Type = T;

    static GivenValue Keep(std::shared_ptr<T> owner)
    {
        void* object = owner.get();
        return {&KeyOf<T>, object, std::move(owner)};
    }
};

template <class T>
struct Given<std::reference_wrapper<T>>
{
    using Type = T;

    static GivenValue Keep(std::reference_wrapper<T> object) { return {&KeyOf<T>, &object.get(), {}}; }
};

/// Objects with an identity are referred to, plain values are copied.
template <class T>
inline constexpr bool HasIdentity = std::is_polymorphic_v<T> || !std::is_copy_constructible_v<T>;

template <class Object, class T = std::remove_reference_t<Object>>
using GivenAs = Given<std::conditional_t<std::is_lvalue_reference_v<Object> && HasIdentity<T>,
                                         std::reference_wrapper<T>, std::remove_const_t<T>>>;

/// A variable that is neither: its owner may mean the variable as well as its value.
template <class Object, class T = std::remove_cvref_t<Object>>
inline constexpr bool IsAmbiguous = std::is_lvalue_reference_v<Object> && std::is_class_v<T> && !HasIdentity<T> &&
                                    std::is_same_v<typename GivenAs<Object>::Type, T>;

} // namespace Engine
