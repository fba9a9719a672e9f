/*
 * Converts flow variables to and from plain JSON values, and finds faults in the names of a
 * graph's states.
 */
#include "engine/scene/FlowGraph.h"

#include "engine/core/OrderedSet.h"
#include "engine/data/Json.h"

#include <boost/json/value.hpp>
#include <fmt/format.h>

namespace Engine
{

void FlowVariable::Mark(Marks<FlowVariable>& marks)
{
    marks.Shape(
        [](const JsonValue& from, FlowVariable& to) {
            if (from.is_bool())
                to.Value = from.get_bool();
            else if (from.is_string())
                to.Value = std::string(std::string_view(from.get_string()));
            else
                throw JsonError("Expected a text, true or false");
        },
        [](const FlowVariable& from, JsonValue& to) {
            // The type held decides what is written, so the text "true" stays a text and doesn't
            // come back as a bool.
            std::visit([&](const auto& value) { to = value; }, from.Value);
        });
}

std::string FlowGraph::FindFault() const
{
    OrderedSet<std::string> names;
    for (const FlowState& state : States)
        if (!names.Add(state.Name)) return fmt::format("Two states are called \"{}\"", state.Name);
    // All names are gathered by now, so a transition may lead to a state further down or back to
    // its own.
    for (const FlowState& state : States)
        for (const FlowTransition& transition : state.Transitions)
            if (!names.Contains(transition.To))
                return fmt::format("\"{}\" leads to \"{}\", which is no state", state.Name, transition.To);
    // An empty graph passes both loops and is caught here.
    return States.empty() ? "A flow graph needs a state" : "";
}

} // namespace Engine
