#pragma once

#include "engine/data/TypeOf.h"
#include "engine/inject/Scope.h"

#include <string>

namespace Engine
{

class FlowGraphOwner;

/// A setting of a step: a constant, or the variable of the graph that it names. In files: "Regexp": "Aim.*", or
/// "Regexp": { "Variable": "Control" }.
template <class T>
struct FlowValue
{
    T Constant{};
    std::string Variable;

    static void Mark(Marks<FlowValue>& marks) { marks[&FlowValue::Constant].Main(); }
    BOOST_DESCRIBE_CLASS(FlowValue, (), (Constant, Variable), (), ())
};

/// What actions and conditions of a flow graph have in common. Each owner of a graph has steps of its own.
class FlowStep : public Living
{
public:
    /// Calls its `Construct(…)`, if it has one.
    void Inject(Scope& scope);

    /// Asked by the registry of types.
    template <class T>
    static const Injector& FactsOf()
    {
        static constexpr Injector injector = InjectorOf<T>();
        return injector;
    }

protected:
    FlowGraphOwner& Owner() const { return *owner; }

    /// T is a text or a bool. A variable that the graph lacks, or that holds the other kind, is an error.
    template <class T>
    const T& Read(const FlowValue<T>& value) const
    {
        return value.Variable.empty() ? value.Constant : Variable<T>(value.Variable);
    }

    /// Sets the variable that the target names.
    template <class T>
    void Write(const FlowValue<T>& target, T value)
    {
        Variable<T>(target.Variable) = std::move(value);
    }

private:
    friend class FlowGraphOwner;

    template <class T>
    T& Variable(const std::string& name) const;

    FlowGraphOwner* owner = nullptr;

    BOOST_DESCRIBE_CLASS(FlowStep, (), (), (), ())
};

/// Something that a state does. It runs until it calls End, or until the graph leaves the state.
class FlowAction : public FlowStep
{
protected:
    virtual void OnStart() = 0;

    /// It has ended by itself, or was interrupted.
    virtual void OnStop(bool /*interrupted*/) {}

    /// Does nothing while the action isn't running.
    void End(bool success = true);

private:
    friend class FlowGraphOwner;

    enum class Phase
    {
        Waiting,
        Running,
        Succeeded,
        Failed
    };

    bool IsOver() const { return phase >= Phase::Succeeded; }

    Phase phase = Phase::Waiting;

    BOOST_DESCRIBE_CLASS(FlowAction, (FlowStep), (), (), ())
};

/// What must hold before a transition is taken.
class FlowCondition : public FlowStep
{
protected:
    virtual bool Check() = 0;

private:
    friend class FlowGraphOwner;

    BOOST_DESCRIBE_CLASS(FlowCondition, (FlowStep), (), (), ())
};

} // namespace Engine
