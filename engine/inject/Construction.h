#pragma once

#include "engine/core/Living.h"
#include "engine/inject/ServiceKey.h"

#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine
{

class Scope;
struct Recipe;
template <class T>
class All;
template <class T>
class Factory;
template <class T>
class Lazy;

/// An object that a scope is making or injecting right now: finds what its constructor asks for. Whatever is made while
/// it lives belongs to the memory of the scope.
class Construction
{
public:
    /// Of a service.
    Construction(Scope& scope, const ServiceKey& made, const Recipe& recipe);
    /// Of an object that has an owner, and perhaps memory, of its own.
    Construction(Scope& scope, const ServiceKey& made, std::weak_ptr<void> memory = {});
    ~Construction();
    Construction(const Construction&) = delete;
    Construction& operator=(const Construction&) = delete;

    Scope& GetScope() const { return scope; }

    /// The next unused value of that type from the registration, otherwise the service.
    void* Take(const ServiceKey& type);
    std::shared_ptr<void> TakeShared(const ServiceKey& type);
    std::vector<void*> TakeAll(const ServiceKey& type);

    /// Refuses a value that the constructor didn't take.
    void CheckAllTaken() const;

    /// "A needs B needs A" when this very service is being made already.
    void CheckCircle() const;

    /// From now on the object's tasks keep the memory of this scope.
    void Adopt(Living& object);

    const ServiceKey& Made() const { return made; }

    /// The innermost one, null when nothing is being made.
    static const Construction* Current();

private:
    const struct GivenValue* TakeValue(const ServiceKey& type);

    Scope& scope;
    const ServiceKey& made;
    const Recipe* recipe;
    std::uint32_t takenValues = 0; // a bit for each
    const Construction* outer;
    Ownership::Making making;
};

/// The making of an object that isn't a service but has owners of its own. Its memory is there before the object, so
/// that tasks that begin in the constructor can keep it.
class Creation : public Construction
{
public:
    Creation(Scope& scope, const ServiceKey& made);
    ~Creation();

    std::shared_ptr<void> Own(void* object, void (*destroy)(void*), Living* living);

private:
    struct Memory;
    Creation(Scope& scope, const ServiceKey& made, std::shared_ptr<Memory> memory);

    std::shared_ptr<Memory> memory;
};

template <class T>
void DeleteObject(void* object)
{
    delete static_cast<T*>(object);
}

template <class T>
inline constexpr bool IsWrapper = false;
template <class T>
inline constexpr bool IsWrapper<All<T>> = true;
template <class T>
inline constexpr bool IsWrapper<Lazy<T>> = true;
template <class T>
inline constexpr bool IsWrapper<Factory<T>> = true;
template <class T>
inline constexpr bool IsWrapper<std::shared_ptr<T>> = true;

/// Converts to whatever the constructor of Made wants in its place, except to Made itself: that would be a copy.
template <class Made>
struct Argument
{
    Construction& Source;

    template <class T>
        requires(!std::is_same_v<std::remove_const_t<T>, Made> && !IsWrapper<std::remove_const_t<T>>)
    operator T&() const
    {
        return *static_cast<T*>(Source.Take(KeyOf<std::remove_const_t<T>>));
    }

    template <class T>
    operator std::shared_ptr<T>() const
    {
        return std::static_pointer_cast<T>(Source.TakeShared(KeyOf<std::remove_const_t<T>>));
    }

    template <class T>
    operator All<T>() const
    {
        return All<T>(Source.TakeAll(KeyOf<T>));
    }

    template <class T>
    operator Lazy<T>() const
    {
        return Lazy<T>(Source.GetScope());
    }

    template <class T>
    operator Factory<T>() const
    {
        return Factory<T>(Source.GetScope());
    }
};

template <class Made, std::size_t>
using ArgumentAt = Argument<Made>;
template <class Made, class Parameter>
using ArgumentFor = Argument<Made>;

/// How many services T's constructor takes after the given values.
template <class T, class... Values, std::size_t... Index>
consteval std::size_t CountServices(std::index_sequence<Index...>)
{
    constexpr std::size_t most = 24;
    if constexpr (std::is_constructible_v<T, Values..., ArgumentAt<T, Index>...>)
        return sizeof...(Index);
    else
    {
        static_assert(sizeof...(Index) < most, "This class has no public constructor that takes the given values first "
                                               "and then up to 24 services by reference.");
        return CountServices<T, Values...>(std::make_index_sequence<sizeof...(Index) + 1>());
    }
}

template <class T, class... Values>
T* MakeNew(Construction& construction, Values&&... values)
{
    return [&]<std::size_t... Index>(std::index_sequence<Index...>) {
        return new T(std::forward<Values>(values)..., ArgumentAt<T, Index>{construction}...);
    }(std::make_index_sequence<CountServices<T, Values...>(std::index_sequence<>())>());
}

template <class T>
concept Injectable = requires { &T::Construct; };

template <class T, class Owner, class... Parameters>
void CallConstruct(Construction& construction, T& object, void (Owner::*construct)(Parameters...))
{
    (object.*construct)(ArgumentFor<T, Parameters>{construction}...);
}

} // namespace Engine
