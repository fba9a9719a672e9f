/*
 * Follows a dotted name from a component to a member. FindFirst looks for the first name in the
 * binding sources of the object and then of its parents, and Resolve goes on through the objects
 * that variables hold. Both subscribe to what they pass, so a change on the way leads to
 * ResolveAgain, which starts over and reports only a different target.
 */
#include "engine/ui/binding/BindingPath.h"

#include "engine/core/ClassName.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

#include <fmt/format.h>

namespace Engine
{

BindingPath::BindingPath(std::vector<std::string> names, std::move_only_function<void()> changed)
    : names(std::move(names)), changed(std::move(changed))
{}

void BindingPath::Connect(Component& component)
{
    place = component;
    Resolve();
}

void BindingPath::Disconnect()
{
    watches.clear();
    target = {};
}

void BindingPath::Resolve()
{
    watches.clear();
    target = {};
    BindingTarget found = FindFirst();
    for (std::size_t i = 1; i < names.size() && found; i++)
    {
        const auto variable = std::dynamic_pointer_cast<AnyVariable>(found.Target);
        if (!variable) return LogMissing(names[i], names[i - 1]);
        // For A.B.C this follows A and B; C is the target, and following it is left to the owner.
        watches.push_back(variable->Follow([this] { ResolveAgain(); }));
        const std::shared_ptr<Living> object = variable->Object();
        found = FindMember(object, names[i]);
        // A variable that holds no object is no error: the path has no target until that variable
        // changes.
        if (object && !found) return LogMissing(names[i], ShortClassName(*object));
    }
    target = found;
}

void BindingPath::ResolveAgain()
{
    // Holding the old target keeps its address taken, so a new one can't be mistaken for it.
    const std::shared_ptr<Bindable> previous = target.Target;
    Resolve();
    if (target.Target != previous) changed();
}

BindingTarget BindingPath::FindFirst()
{
    std::string searched;
    bool isComplete = true;
    for (SceneObject* object = &place->Object(); object; object = object->Parent())
    {
        std::vector<BindingSource*> sources;
        object->GetAll<BindingSource>(sources);
        for (BindingSource* source : sources)
        {
            if (source == place.Get()) continue; // a source that is bound itself looks further up
            // Sources that lack the name are watched too, as they may gain it later and then come
            // before one further up.
            watches.push_back(source->Changed.Subscribe([this] { ResolveAgain(); }));
            if (BindingTarget found = source->Find(names.front())) return found;
            isComplete = isComplete && source->IsReady();
            searched += (searched.empty() ? "" : ", ") + source->Describe();
        }
    }
    // Nothing is logged while a source isn't ready, since it may still bring the name.
    if (isComplete) LogMissing(names.front(), searched.empty() ? "any view model, because there is none" : searched);
    return {};
}

void BindingPath::LogMissing(const std::string& name, const std::string& where)
{
    if (std::exchange(isLogged, true)) return;
    Log::Error(fmt::format("There is no member {} in {}.", name, where), place.Get());
}

} // namespace Engine
