#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/data/Asset.h"
#include "engine/scene/FlowStep.h"

#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace Engine
{

/// A way out of a state. Without conditions it is open once all actions have ended; with some as soon as they all hold,
/// and then it interrupts what still runs.
struct FlowTransition
{
    std::string To;
    std::vector<std::shared_ptr<FlowCondition>> Conditions;

    BOOST_DESCRIBE_CLASS(FlowTransition, (), (To, Conditions), (), ())
};

struct FlowState
{
    std::string Name;
    std::vector<std::shared_ptr<FlowAction>> Actions;
    bool InOrder = false;                    // one after the other, not all at once
    std::vector<FlowTransition> Transitions; // the first open one is taken

    BOOST_DESCRIBE_CLASS(FlowState, (), (Name, Actions, InOrder, Transitions), (), ())
};

/// A text or a bool.
struct FlowVariable
{
    std::variant<std::string, bool> Value;

    bool operator==(const FlowVariable&) const = default;

    static void Mark(Marks<FlowVariable>& marks);
};

/// States that do something one after the other, as their file tells:
///
///     { "$type": "FlowGraph",
///       "States": [
///         { "Name": "Aim",
///           "Actions": [{ "$type": "WaitForControlAction", "Regexp": "Aim" }],
///           "Transitions": [{ "To": "Fire" }] },
///         { "Name": "Fire", … }] }
///
/// It begins with the first state. One that is done and has no way out ends it, successfully if all its actions were.
class FlowGraph : public Asset
{
public:
    OrderedMap<std::string, FlowVariable> Variables;
    std::vector<FlowState> States;

    /// What is wrong with its names; empty when all is well.
    std::string FindFault() const;

private:
    BOOST_DESCRIBE_CLASS(FlowGraph, (Asset), (Variables, States), (), ())
};

} // namespace Engine
