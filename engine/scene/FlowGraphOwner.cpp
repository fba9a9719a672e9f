/*
 * Runs a state machine on the owner's own copy of the graph's states, which is made once.
 * StartBehaviour resets the variables and enters the first state; each Advance then starts actions
 * and follows open transitions until none is open. The state changes only in Enter, which
 * interrupts running actions and raises the visit count, by which StartActions notices that a
 * callback has moved the graph.
 */
#include "engine/scene/FlowGraphOwner.h"

#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/data/TypeRegistry.h"
#include "engine/data/Values.h"

#include <algorithm>
#include <fmt/format.h>

namespace Engine
{

std::vector<FlowStep*> FlowGraphOwner::Steps()
{
    CopyGraph();
    std::vector<FlowStep*> steps;
    for (const FlowState& each : states)
    {
        for (const auto& action : each.Actions)
            steps.push_back(action.get());
        for (const FlowTransition& transition : each.Transitions)
            for (const auto& condition : transition.Conditions)
                steps.push_back(condition.get());
    }
    return steps;
}

void FlowGraphOwner::CopyGraph()
{
    if (!states.empty() || !Graph || Graph->States.empty()) return;
    CopyValue(TypeOf<std::vector<FlowState>>(), &Graph->States, &states);
    // Steps calls CopyGraph again, which returns at once because the states are filled by now.
    for (FlowStep* step : Steps())
        step->owner = this;
}

void FlowGraphOwner::StartBehaviour()
{
    CopyGraph();
    if (states.empty()) throw InvalidOperationError(fmt::format("\"{}\" has no flow graph with a state.", Name()));
    variables = Graph->Variables;
    Enter(&states.front());
}

void FlowGraphOwner::Advance()
{
    try
    {
        Move();
    }
    catch (...)
    {
        // Logged before Finish, which clears the state that is named here.
        if (state && present)
            Log::Error(fmt::format("{} has failed in the state \"{}\".",
                                   TypeRegistry::Current().TypeOf(*present).Name(), state->Name),
                       this);
        Log::Exception(std::current_exception(), this);
        Finish(false);
    }
    present = nullptr;
}

void FlowGraphOwner::Move()
{
    constexpr int mostTransitions = 100;
    for (int transitions = 0; state; transitions++)
    {
        // Counts the rounds of one Advance: rounds 0 to 100 pass, the next one throws. Two states
        // without actions, joined by transitions without conditions, get here; a loop that waits
        // for a later Advance doesn't.
        if (transitions > mostTransitions)
            throw InvalidOperationError(fmt::format("The flow graph of \"{}\" runs in a circle.", Name()));
        if (!StartActions()) continue;
        const FlowTransition* open = FindOpenTransition();
        if (!open) break;
        present = nullptr;
        Enter(&FindState(open->To));
    }
    // A state without actions and transitions ends the graph at once, with success.
    if (state && state->Transitions.empty() && HaveActionsEnded())
        Finish(std::ranges::none_of(state->Actions,
                                    [](const auto& action) { return action->phase == FlowAction::Phase::Failed; }));
}

/// Interrupts what still runs in the present state. Null enters none.
void FlowGraphOwner::Enter(FlowState* next)
{
    FlowState* const left = std::exchange(state, next);
    visits++;
    if (left)
        for (const auto& action : left->Actions)
            if (std::exchange(action->phase, FlowAction::Phase::Waiting) == FlowAction::Phase::Running)
                LogErrors([&] { action->OnStop(true); }, this);
}

/// False when one of them has left the state or entered it anew.
bool FlowGraphOwner::StartActions()
{
    // The count tells a new visit to the same state apart, which comparing state pointers would
    // miss.
    const int visit = visits;
    for (const auto& action : state->Actions)
    {
        if (action->phase == FlowAction::Phase::Waiting)
        {
            // Set before OnStart, so that an action can call End within it.
            action->phase = FlowAction::Phase::Running;
            present = action.get();
            action->OnStart();
            if (visit != visits) return false;
        }
        // A failed action is over too, so the order goes on past it.
        if (state->InOrder && !action->IsOver()) break;
    }
    return true;
}

bool FlowGraphOwner::HaveActionsEnded() const
{
    return std::ranges::all_of(state->Actions, [](const auto& action) { return action->IsOver(); });
}

const FlowTransition* FlowGraphOwner::FindOpenTransition()
{
    for (const FlowTransition& transition : state->Transitions)
    {
        const auto holds = [this](const auto& condition) {
            present = condition.get();
            return condition->Check();
        };
        // Without conditions a transition waits until all actions are over; with conditions it may
        // interrupt them.
        if (transition.Conditions.empty() ? HaveActionsEnded() : std::ranges::all_of(transition.Conditions, holds))
            return &transition;
    }
    return nullptr;
}

FlowState& FlowGraphOwner::FindState(const std::string& name)
{
    const auto found = std::ranges::find(states, name, &FlowState::Name);
    if (found == states.end()) throw KeyNotFoundError(fmt::format("The flow graph has no state \"{}\".", name));
    return *found;
}

void FlowGraphOwner::Finish(bool success)
{
    if (!state) return;
    // Cleared before the event, so its handlers find IsRunning false.
    Enter(nullptr);
    Finished.Raise(success);
}

void FlowGraphOwner::OnDestroyed()
{
    // Unlike Finish, this doesn't raise Finished.
    Enter(nullptr);
}

} // namespace Engine
