#pragma once

#include "engine/core/Bindable.h"
#include "engine/core/Event.h"
#include "engine/core/Ref.h"

#include <concepts>
#include <functional>
#include <tuple>
#include <type_traits>

namespace Engine
{

/// Objects are the same by identity, records by value; a number that is no number is the same as itself.
template <class T>
bool IsSameValue(const T& a, const T& b)
{
    static_assert(std::equality_comparable<T>, "Observable records compare by value: give the type a defaulted ==.");
    if constexpr (std::floating_point<T>)
        return a == b || (a != a && b != b);
    else
        return a == b;
}

/// What all handles of one variable share.
template <class T>
class Variable : public AnyVariable
{
public:
    Variable() = default;

    explicit Variable(T value) : value(std::move(value)), hasValue(true) {}

    const T& Value() const { return value; }

    bool HasValue() const { return hasValue; }

    void Set(T next, bool notify)
    {
        if (notify && hasValue && IsSameValue(value, next)) return;
        value = std::move(next);
        hasValue = true;
        if (notify) Notify();
    }

    void SetEach(std::string_view failure, T next)
    {
        if (hasValue && IsSameValue(value, next)) return;
        Set(std::move(next), false);
        NotifyEach(failure);
    }

    void Clear()
    {
        if (!hasValue) return;
        value = T();
        hasValue = false;
        Notify();
    }

    void Notify()
    {
        if (!changed.HasSubscribers()) return;
        const auto keep = shared_from_this();
        changed.Raise();
    }

    void NotifyEach(std::string_view failure)
    {
        const auto keep = shared_from_this();
        changed.RaiseEach(failure);
    }

    template <class Changed, class Cleared>
    Subscription Subscribe(Changed changedHandler, Cleared clearedHandler)
    {
        return changed.Subscribe(
            [this, changed = std::move(changedHandler), cleared = std::move(clearedHandler)]() mutable {
                if (!hasValue)
                    cleared();
                else if constexpr (std::invocable<Changed&, const T&>)
                    changed(value);
                else
                    changed();
            });
    }

    const std::type_info& ValueType() const override { return typeid(T); }

    const void* Find() const override { return hasValue ? &value : nullptr; }

    std::shared_ptr<Living> Object() const override
    {
        if constexpr (requires { typename T::element_type; })
        {
            if constexpr (std::is_base_of_v<Living, typename T::element_type>) return value;
        }
        return nullptr;
    }

    void Assign(const void* next) override
    {
        if (next)
            Set(*static_cast<const T*>(next), true);
        else
            Clear();
    }

    Subscription Follow(std::move_only_function<void()> handler) override
    {
        return changed.Subscribe(std::move(handler));
    }

private:
    T value{};
    bool hasValue = false;
    Event<> changed; // also when it was cleared
};

/// A value that others may watch: the reading half of an Observable, or one that follows others (Map, Combine). It is a
/// handle: copies watch the same value, so an object can offer another's value as its own member.
template <class T>
class ReadOnly
{
public:
    using ValueType = T;

    ReadOnly() : variable(std::make_shared<Variable<T>>()) {}

    explicit ReadOnly(std::shared_ptr<Variable<T>> variable) : variable(std::move(variable)) {}

    ReadOnly(const ReadOnly&) = default; // there is no move: a handle is never empty
    ReadOnly& operator=(const ReadOnly&) = default;

    /// While there is none, the type's initial value.
    const T& Value() const { return variable->Value(); }

    /// "None" (an empty pointer, an empty text) is a value; "no value yet" and "cleared" are not.
    bool HasValue() const { return variable->HasValue(); }

    /// Tells each change inside the call that makes it. Handlers take the new value or nothing.
    template <class Changed>
    Subscription Subscribe(Changed changed) const
    {
        return variable->Subscribe(std::move(changed), [] {});
    }

    template <class Changed, class Cleared>
    Subscription Subscribe(Changed changed, Cleared cleared) const
    {
        return variable->Subscribe(std::move(changed), std::move(cleared));
    }

    const std::shared_ptr<Variable<T>>& Any() const { return variable; }

protected:
    std::shared_ptr<Variable<T>> variable;
};

/// A value that tells others when it changes:
///
///     Observable<bool> IsOpen{false};    // Observable<T> without an argument has no value yet
///     Subscription subscription = IsOpen.Subscribe([this](bool isOpen) { … });
///     IsOpen.Set(true);
///
/// It notifies when its value differs, and always the first time; the first error of a handler reaches the caller. Like
/// ReadOnly it is a handle.
template <class T>
class Observable : public ReadOnly<T>
{
public:
    Observable() = default;

    explicit Observable(T value) : ReadOnly<T>(std::make_shared<Variable<T>>(std::move(value))) {}

    void Set(T value) { Shared()->Set(std::move(value), true); }

    /// For callers whose work must go on, whatever others make of the change: the error of a handler is logged under
    /// `failure`, as by Event::RaiseEach, and the rest are told.
    void SetEach(std::string_view failure, T value) { Shared()->SetEach(failure, std::move(value)); }

    void SetSilently(T value) { Shared()->Set(std::move(value), false); }

    /// Tells everybody the present state, changed or not.
    void Notify() { Shared()->Notify(); }

    /// The same in the way of SetEach.
    void NotifyEach(std::string_view failure) { Shared()->NotifyEach(failure); }

    /// Back to "no value".
    void Clear() { Shared()->Clear(); }

private:
    std::shared_ptr<Variable<T>> Shared() { return this->variable; } // lives through the call, whatever handlers do
};

/// Follows its sources for as long as anybody holds it.
template <class T, class Function, class... Sources>
class DerivedVariable final : public Variable<T>
{
public:
    DerivedVariable(Function function, const ReadOnly<Sources>&... sources)
        : function(std::move(function)), sources(sources...),
          subscriptions{sources.Any()->Follow([this] { Update(); })...}
    {
        Update();
    }

private:
    void Update()
    {
        std::apply(
            [this](const auto&... source) {
                if ((source.HasValue() && ...))
                    this->Set(function(source.Value()...), true);
                else
                    this->Clear();
            },
            sources);
    }

    Function function;
    std::tuple<ReadOnly<Sources>...> sources;
    Subscription subscriptions[sizeof...(Sources)];
};

/// The value that `function` makes of the sources' values; it has none while one of them has none.
///
///     ReadOnly<float> share = Combine([](int now, int most) { return now / float(most); }, health, maximum);
template <class Function, class... Sources>
auto Combine(Function function, const ReadOnly<Sources>&... sources)
{
    using T = std::decay_t<std::invoke_result_t<Function&, const Sources&...>>;
    return ReadOnly<T>(std::make_shared<DerivedVariable<T, Function, Sources...>>(std::move(function), sources...));
}

template <class T, class Function>
auto Map(const ReadOnly<T>& source, Function function)
{
    return Combine(std::move(function), source);
}

} // namespace Engine
