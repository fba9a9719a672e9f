#include "engine/scene/AuthoredEvent.h"

#include "engine/core/Log.h"
#include "engine/data/Json.h"

#include <boost/json/value.hpp>

namespace Engine
{

/// For people who look at what a file has become; steps are read together with their targets.
void Mark(Marks<AuthoredCall>& marks)
{
    marks.Shape(nullptr, [](const AuthoredCall& from, JsonValue& to) {
        to = from.What->Name;
        if (from.Argument)
            to = {to, ParseTree(WriteJson(Json::Authored, from.What->ArgumentOf(), from.Argument.get()))};
    });
}

void AuthoredEvent::Raise()
{
    for (const auto& [target, call] : steps)
        if (Living* object = target.Get())
            LogErrors([&] { call.What->Call(dynamic_cast<void*>(object), call.Argument.get()); }, owner.Get());
    Event::Raise();
}

} // namespace Engine
