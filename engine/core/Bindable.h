#pragma once

#include "engine/core/Subscription.h"

#include <functional>
#include <memory>
#include <typeinfo>

namespace Engine
{

class Living;

/// The shared object behind a handle such as Observable, ObservableCollection, Command or ObservableEvent, for those
/// who know it only by a member's name: binding and debug pages. A handle's `Any()` gives it. All values go by address,
/// and are of the type that the object tells.
class Bindable : public std::enable_shared_from_this<Bindable>
{
public:
    virtual ~Bindable() = default;
};

class AnyVariable : public Bindable
{
public:
    virtual const std::type_info& ValueType() const = 0;
    virtual const void* Find() const = 0; // null while it has no value

    /// The living object that it holds, if it holds one: a view model above all.
    virtual std::shared_ptr<Living> Object() const = 0;

    virtual void Assign(const void* value) = 0; // null clears

    /// Told of each new value, and when it is cleared.
    virtual Subscription Follow(std::move_only_function<void()> changed) = 0;
};

class AnyCollection : public Bindable
{
public:
    virtual std::size_t Count() const = 0;
    virtual std::shared_ptr<Living> At(std::size_t index) const = 0;
    virtual Subscription Follow(std::move_only_function<void()> changed) = 0;
};

class AnyEvent : public Bindable
{
public:
    virtual const std::type_info* ArgumentType() const = 0; // null when it carries none

    /// The argument that is handed on is null when it carries none.
    virtual Subscription Follow(std::move_only_function<void(const void* argument)> raised) = 0;

    /// Raises the event or executes the command; nothing happens when the command can't be executed now.
    virtual void Raise(const void* argument) = 0;

    virtual std::shared_ptr<AnyVariable> CanExecute() const = 0; // of bool; null for an event that is no command
};

} // namespace Engine
