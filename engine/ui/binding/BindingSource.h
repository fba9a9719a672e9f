#pragma once

#include "engine/core/Bindable.h"
#include "engine/core/Event.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string>
#include <string_view>

namespace Engine
{

/// What a name stands for: the shared object behind a member, and how the member is described.
struct BindingTarget
{
    std::shared_ptr<Bindable> Target;
    const TypeInfo* Type = nullptr; // of the handle, such as Observable<int>
    std::weak_ptr<Living> Owner;    // the view model that has the member

    explicit operator bool() const { return Target != nullptr; }
};

/// The member of that name of an object whose class is registered, such as a view model; none for null.
BindingTarget FindMember(const std::shared_ptr<Living>& object, std::string_view name);

/// Base of components that give names a meaning for all bindings on their object and below. The nearest one that knows
/// a name answers for it.
class BindingSource : public Component
{
public:
    virtual BindingTarget Find(std::string_view name) = 0;

    /// False while it waits for what gives the names, so that a missing one is no fault yet.
    virtual bool IsReady() const { return true; }

    /// For messages: where a name was looked for.
    virtual std::string Describe() const = 0;

    /// Names mean other things from now on.
    Event<> Changed;

    BOOST_DESCRIBE_CLASS(BindingSource, (Component), (), (), ())
};

} // namespace Engine
