#pragma once

#include "engine/core/Command.h"
#include "engine/data/Marks.h"
#include "engine/ui/binding/Binding.h"

#include <functional>
#include <memory>
#include <string>
#include <type_traits>

namespace Engine
{

/// A member of a component that a file connects to the view model: `"Visibility": "{Toasts.Visibility}"`. What follows
/// from it, a Binder declares. A copy has the same path and is not connected.
class Slot
{
public:
    Slot() = default;

    virtual ~Slot() = default;

    /// Whether a path was given.
    bool IsBound() const { return !text.empty(); }

    /// Gives the path, at any time; files do it with the member's value.
    void Bind(std::string value);

    /// For the asset check: whether it can be bound to this, whose handle has that type.
    virtual bool Accepts(const Bindable& bindable, const TypeInfo& handle) const = 0;

    /// The same path.
    bool operator==(const Slot& other) const { return text == other.text; }

    template <class T>
    static void Mark(Marks<T>& marks)
    {
        marks.Shape(nullptr, [](const T& slot, JsonValue& to) { slot.WriteTo(to); });
    }

protected:
    friend class Slots;

    Slot(const Slot& other) : text(other.text) {}

    template <class T>
    static T& Copy(T& to, const T& from)
    {
        to.Bind(from.text);
        return to;
    }

    void Connect(Component& component);
    virtual void Disconnect();

    /// The path leads to something else, or the value there has changed.
    virtual void Refresh() = 0;

    BindingTarget Target() const { return binding ? binding->Target() : BindingTarget(); }

    /// Null while it isn't connected, and without a path.
    std::unique_ptr<Binding> binding;

private:
    void WriteTo(JsonValue& json) const;

    std::string text;
    Ref<Component> place; // while it is connected
};

/// The value of a variable, as a T.
template <class T>
class VariableSlot final : public Slot
{
public:
    VariableSlot() = default;

    VariableSlot(const VariableSlot& other) : Slot(other) {}

    VariableSlot& operator=(const VariableSlot& other) { return Copy(*this, other); }

    bool HasValue() const { return hasValue; }

    /// While there is none, the type's initial value.
    const T& Value() const { return value; }

    bool Accepts(const Bindable& bindable, const TypeInfo& handle) const override
    {
        return dynamic_cast<const AnyVariable*>(&bindable) && BoundValue::Fits(handle.Element(), TypeOf<T>());
    }

    /// Sets the variable itself.
    void Set(const T& next)
    {
        if (binding) binding->Write(TypeOf<T>(), &next);
    }

private:
    friend class Slots;

    void Refresh() override
    {
        T next{};
        hasValue = binding && binding->Read(TypeOf<T>(), &next);
        value = std::move(next);
        if (hasValue && changed)
            changed(value);
        else if (!hasValue && cleared)
            cleared();
    }

    std::move_only_function<void(const T&)> changed;
    std::move_only_function<void()> cleared;
    T value{};
    bool hasValue = false;
};

/// A variable of any type.
class AnySlot final : public Slot
{
public:
    AnySlot() = default;

    AnySlot(const AnySlot& other) : Slot(other) {}

    AnySlot& operator=(const AnySlot& other) { return Copy(*this, other); }

    bool Accepts(const Bindable& bindable, const TypeInfo&) const override
    {
        return dynamic_cast<const AnyVariable*>(&bindable);
    }

    /// No value while it isn't connected.
    BoundValue Value() const { return binding ? binding->Value() : BoundValue(); }

private:
    friend class Slots;

    void Refresh() override
    {
        if (changed) changed();
    }

    std::function<void()> changed;
};

/// An event, or a command that somebody executes. One without an argument takes those that carry one, too.
template <class... Args>
class EventSlot final : public Slot
{
public:
    EventSlot() = default;

    EventSlot(const EventSlot& other) : Slot(other) {}

    EventSlot& operator=(const EventSlot& other) { return Copy(*this, other); }

    bool Accepts(const Bindable& bindable, const TypeInfo&) const override
    {
        const auto* event = dynamic_cast<const AnyEvent*>(&bindable);
        return event && (event->ArgumentType() || sizeof...(Args) == 0) &&
               ((*event->ArgumentType() == typeid(Args)) && ...);
    }

private:
    friend class Slots;

    void Disconnect() override
    {
        subscription.Reset();
        Slot::Disconnect();
    }

    void Refresh() override
    {
        subscription = {};
        const auto event = std::dynamic_pointer_cast<AnyEvent>(Target().Target);
        if (!event || !raised) return;
        if constexpr (sizeof...(Args) == 0)
            subscription = event->Follow([this](const void*) { raised(); });
        else if (event->ArgumentType() && ((*event->ArgumentType() == typeid(Args)) && ...))
            subscription =
                event->Follow([this](const void* argument) { raised(*static_cast<const Args*>(argument)...); });
    }

    std::move_only_function<void(const Args&...)> raised;
    Subscription subscription;
};

/// A command to execute, whose executability it follows.
template <class... Args>
class CommandSlot final : public Slot
{
public:
    CommandSlot() = default;

    CommandSlot(const CommandSlot& other) : Slot(other) {}

    CommandSlot& operator=(const CommandSlot& other) { return Copy(*this, other); }

    bool Accepts(const Bindable& bindable, const TypeInfo&) const override
    {
        return dynamic_cast<const Signal<Args...>*>(&bindable);
    }

    /// False while there is no command.
    bool CanExecute() const { return signal && canExecute; }

    void Execute(const Args&... args)
    {
        if (!CanExecute()) return;
        const auto command = signal; // they live through the call, whatever it does
        const std::shared_ptr<Living> viewModel = Target().Owner.lock();
        command->Send(args...);
    }

private:
    friend class Slots;

    void Disconnect() override
    {
        subscription.Reset();
        signal = nullptr;
        Slot::Disconnect();
    }

    void Refresh() override
    {
        subscription = {};
        signal = std::dynamic_pointer_cast<Signal<Args...>>(Target().Target);
        const std::shared_ptr<AnyVariable> flag = signal ? signal->CanExecute() : nullptr;
        if (flag) subscription = flag->Follow([this, flag] { Follow(*flag); });
        canExecute = signal && !flag; // a plain event can always be raised
        if (flag)
            Follow(*flag);
        else if (changed)
            changed(canExecute);
    }

    void Follow(const AnyVariable& flag)
    {
        const void* value = flag.Find();
        canExecute = value && *static_cast<const bool*>(value);
        if (changed) changed(canExecute);
    }

    std::move_only_function<void(bool)> changed;
    std::shared_ptr<Signal<Args...>> signal;
    Subscription subscription;
    bool canExecute = false;
};

/// What a component's slots lead to. Binders have it built in; other components hold one, and connect it while they are
/// enabled. Connecting calls exactly one handler of each variable: with the present value, or for none.
class Slots
{
public:
    template <class T, class Changed, class Cleared = std::nullptr_t>
    void On(VariableSlot<T>& slot, Changed changed, Cleared cleared = nullptr)
    {
        slot.changed = std::move(changed);
        if constexpr (!std::is_null_pointer_v<Cleared>) slot.cleared = std::move(cleared);
        all.push_back(&slot);
    }

    template <class... Args, class Raised>
    void On(EventSlot<Args...>& slot, Raised raised)
    {
        slot.raised = std::move(raised);
        all.push_back(&slot);
    }

    /// `changed` takes whether the command can be executed.
    template <class... Args, class Changed = std::nullptr_t>
    void On(CommandSlot<Args...>& slot, Changed changed = nullptr)
    {
        if constexpr (!std::is_null_pointer_v<Changed>) slot.changed = std::move(changed);
        all.push_back(&slot);
    }

    void On(class CollectionSlot& slot, std::function<void()> changed);

    /// Any number of variables with one handler.
    void On(std::vector<AnySlot>& slots, const std::function<void()>& changed);

    void On(AnySlot& slot, std::function<void()> changed);

    void Connect(Component& component);
    void Disconnect();

private:
    std::vector<Slot*> all;
};

} // namespace Engine
