#pragma once

#include "engine/core/Observable.h"

namespace Engine
{

/// What all handles of one event or command share.
template <class... Args>
    requires(sizeof...(Args) <= 1) // several values travel as one record
class Signal : public AnyEvent
{
public:
    Signal() = default;

    explicit Signal(Observable<bool> canExecute) : canExecute(canExecute.Any()) {}

    Event<Args...> Raised;

    void Send(const Args&... args)
    {
        if (canExecute && !canExecute->Value()) return;
        const auto keep = shared_from_this();
        Raised.Raise(args...);
    }

    const std::type_info* ArgumentType() const override
    {
        if constexpr (sizeof...(Args) == 0)
            return nullptr;
        else
            return &typeid(std::tuple_element_t<0, std::tuple<Args...>>);
    }

    Subscription Follow(std::move_only_function<void(const void*)> handler) override
    {
        return Raised.Subscribe([handler = std::move(handler)](const Args&... args) mutable {
            if constexpr (sizeof...(Args) == 0)
                handler(nullptr);
            else
                handler((&args, ...));
        });
    }

    void Raise(const void* argument) override
    {
        if constexpr (sizeof...(Args) == 0)
            Send();
        else
            Send(*static_cast<const Args*>(argument)...);
    }

    std::shared_ptr<AnyVariable> CanExecute() const override { return canExecute; }

private:
    std::shared_ptr<Variable<bool>> canExecute;
};

/// Names the type of the argument, if there is one.
template <class... Args>
struct Carries
{};

template <class Arg>
struct Carries<Arg>
{
    using ValueType = Arg;
};

/// An event that views can bind to and that another object may offer as its own: copies are handles on the same event.
template <class... Args>
class ObservableEvent : public Carries<Args...>
{
public:
    ObservableEvent() : signal(std::make_shared<Signal<Args...>>()) {}

    ObservableEvent(const ObservableEvent&) = default; // there is no move: a handle is never empty
    ObservableEvent& operator=(const ObservableEvent&) = default;

    Subscription Subscribe(Event<Args...>::Handler handler) const
    {
        return signal->Raised.Subscribe(std::move(handler));
    }

    void Raise(const Args&... args) { signal->Send(args...); }

    /// Never throws: see Event::RaiseEach.
    void RaiseEach(std::string_view failure, const Args&... args) noexcept
    {
        const auto keep = signal;
        keep->Raised.RaiseEach(failure, args...);
    }

    const std::shared_ptr<Signal<Args...>>& Any() const { return signal; }

private:
    std::shared_ptr<Signal<Args...>> signal;
};

/// Something that the player can ask for, bound to buttons by name:
///
///     Command<> Close;      // born executable; Command<int> carries an argument
///     WhileEnabled(Close.Subscribe([this] { frame.Hide<ShopScreen>(); }));
///
/// Executing it while CanExecute is false does nothing. Copies are handles on the same command.
template <class... Args>
class Command : public Carries<Args...>
{
public:
    Command() : Command(Observable<bool>(true)) {}

    /// Follows the given flag, which others may share.
    explicit Command(const Observable<bool>& canExecute)
        : signal(std::make_shared<Signal<Args...>>(canExecute)), canExecute(canExecute)
    {}

    Command(const Command&) = default; // there is no move: a handle is never empty
    Command& operator=(const Command&) = default;

    void Execute(const Args&... args) { signal->Send(args...); }

    Subscription Subscribe(Event<Args...>::Handler handler) const
    {
        return signal->Raised.Subscribe(std::move(handler));
    }

    Observable<bool>& CanExecute() { return canExecute; }

    const Observable<bool>& CanExecute() const { return canExecute; }

    const std::shared_ptr<Signal<Args...>>& Any() const { return signal; }

private:
    std::shared_ptr<Signal<Args...>> signal;
    Observable<bool> canExecute;
};

} // namespace Engine
