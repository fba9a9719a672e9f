#pragma once

#include "engine/data/AuthoredBinding.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine
{

/// What the bindings of an object's components say. Templates add it to objects that have some, and take the class
/// derived from this one that was registered last: that one brings them to life.
class AuthoredBindings : public Component
{
public:
    struct Entry
    {
        Ref<Component> Target; // none for the object's own word Active
        AuthoredBinding Binding;

        BOOST_DESCRIBE_CLASS(Entry, (), (Target, Binding), (), ())
    };

    std::vector<Entry> Entries;

    BOOST_DESCRIBE_CLASS(AuthoredBindings, (Component), (Entries), (), ())
};

} // namespace Engine
