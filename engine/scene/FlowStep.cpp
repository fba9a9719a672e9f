/*
 * Gives steps their injection and their access to the graph's variables, which they reach through
 * the owner that FlowGraphOwner sets after copying.
 */
#include "engine/scene/FlowStep.h"

#include "engine/core/Errors.h"
#include "engine/data/TypeRegistry.h"
#include "engine/scene/FlowGraphOwner.h"

#include <fmt/format.h>

namespace Engine
{

void FlowStep::Inject(Scope& scope)
{
    if (const Injector inject = *TypeRegistry::Current().TypeOf(*this).Facts<Injector>()) inject(scope, *this);
}

template <class T>
T& FlowStep::Variable(const std::string& name) const
{
    FlowVariable* variable = owner->variables.Find(name);
    T* value = variable ? std::get_if<T>(&variable->Value) : nullptr;
    if (!value) throw KeyNotFoundError(fmt::format("The flow graph has no variable \"{}\" of that kind.", name));
    return *value;
}

// The template's body is visible only here, so Read and Write link for these two types alone.
template std::string& FlowStep::Variable(const std::string& name) const;
template bool& FlowStep::Variable(const std::string& name) const;

void FlowAction::End(bool success)
{
    if (phase != Phase::Running) return;
    // The phase changes before OnStop, so a second End from there does nothing.
    phase = success ? Phase::Succeeded : Phase::Failed;
    OnStop(false);
}

} // namespace Engine
