#pragma once

#include "engine/core/Bindable.h"
#include "engine/core/Event.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"

#include <memory>
#include <string_view>

namespace Engine
{

/// What a name stands for: the shared object behind a member, and how the member is described.
struct BoundMember
{
    std::shared_ptr<Bindable> Target;
    const TypeInfo* Type = nullptr; // of the handle, such as Observable<int>

    explicit operator bool() const { return Target != nullptr; }
};

/// The member of that name of an object whose class is registered, such as a view model; none for null.
BoundMember FindMember(const Living* object, std::string_view name);

/// Base of components that give names a meaning for all bindings on their object and below. The nearest one that knows
/// a name answers for it.
class BindingSource : public Component
{
public:
    virtual BoundMember Find(std::string_view name) const = 0;

    /// Names mean other things from now on.
    Event<> Changed;

    BOOST_DESCRIBE_CLASS(BindingSource, (Component), (), (), ())
};

} // namespace Engine
