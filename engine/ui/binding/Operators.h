#pragma once

#include "engine/core/ClassName.h"
#include "engine/ui/binding/Operator.h"
#include "engine/ui/binding/Slot.h"

#include <utility>
#include <vector>

namespace Engine
{

// Ready-made operators. The game closes them over its types, which takes one line each:
//
//     class BoolToFloatOperator : public MapOperator<bool, float> {};

/// Looks a value up: "Table": [[true, 1], [false, 0.4]].
template <class In, class Out>
class MapOperator : public Operator<In, Out>
{
    using Base = Operator<In, Out>;

public:
    using DescribedAs = MapOperator;

    std::vector<std::pair<In, Out>> Table;
    Out Fallback{};

protected:
    Out Convert(const In& value) override
    {
        for (const auto& [key, result] : Table)
            if (key == value) return result;
        return Fallback;
    }

    BOOST_DESCRIBE_CLASS(MapOperator, (Base), (Table, Fallback), (), ())
};

/// Offers an authored value to bindings.
template <class T>
class ConstantOperator : public OperatorBase
{
public:
    using DescribedAs = ConstantOperator;

    T Value{};

    void Feed(const BoundValue&) override { output.Set(Value); }

    BindingTarget Output() override { return {output.Any(), &TypeOf<Observable<T>>(), {}}; }

private:
    Observable<T> output;

    BOOST_DESCRIBE_CLASS(ConstantOperator, (OperatorBase), (Value), (), ())
};

/// Offers a command without an argument that executes another one with an authored value.
template <class T>
class CommandWithOperator : public BindingSource
{
public:
    using DescribedAs = CommandWithOperator;

    std::string Result = "Result";
    CommandSlot<T> Command;
    T Argument{};

    BindingTarget Find(std::string_view name) override
    {
        return name == Result ? BindingTarget{output.Any(), &TypeOf<Engine::Command<>>(), {}} : BindingTarget();
    }

    std::string Describe() const override { return ShortClassName(*this); }

    void OnCreated() override
    {
        slots.On(Command, [this](bool can) { output.CanExecute().Set(can); });
        executed = output.Subscribe([this] { Command.Execute(Argument); });
    }

    void OnEnabled() override { slots.Connect(*this); }

    void OnDisabled() override { slots.Disconnect(); }

private:
    Slots slots;
    Engine::Command<> output;
    Subscription executed;

    BOOST_DESCRIBE_CLASS(CommandWithOperator, (BindingSource), (Result, Command, Argument), (), ())
};

} // namespace Engine
