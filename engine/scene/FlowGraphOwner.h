#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/scene/FlowGraph.h"

namespace Engine
{

/// Plays a flow graph, step by step, whenever somebody calls Advance.
class FlowGraphOwner : public Component
{
public:
    std::shared_ptr<FlowGraph> Graph;

    /// All actions and conditions, for injection: they are the owner's own.
    std::vector<FlowStep*> Steps();

    /// From now on Advance plays the graph from its first state, with its variables as authored.
    void StartBehaviour();

    /// Takes all transitions that are open. An error of a step is logged and ends the graph without success, and so
    /// does a circle of states that never wait.
    void Advance();

    bool IsRunning() const { return state != nullptr; }

    Event<bool> Finished; // with success

    void OnDestroyed() override;

    static void Mark(Marks<FlowGraphOwner>& marks) { marks[&FlowGraphOwner::Graph].Main(); }

private:
    friend class FlowStep;

    void CopyGraph();
    void Move();
    void Enter(FlowState* next);
    bool StartActions();
    bool HaveActionsEnded() const;
    const FlowTransition* FindOpenTransition();
    FlowState& FindState(const std::string& name);
    void Finish(bool success);

    OrderedMap<std::string, FlowVariable> variables;
    std::vector<FlowState> states;     // the owner's own copy
    FlowState* state = nullptr;        // none while it doesn't run
    const FlowStep* present = nullptr; // the one to blame for an error
    int visits = 0;                    // counts the states that were entered

    BOOST_DESCRIBE_CLASS(FlowGraphOwner, (Component), (Graph), (), ())
};

} // namespace Engine
