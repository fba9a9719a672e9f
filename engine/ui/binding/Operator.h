#pragma once

#include "engine/core/Observable.h"
#include "engine/ui/binding/BindingSource.h"
#include "engine/ui/binding/Slot.h"

namespace Engine
{

/// What bindings know of an operator.
class OperatorBase : public BindingSource
{
public:
    /// Under this name the bindings on the object and below find the result, when the operator is a component.
    std::string Result = "Result";

    /// Its input, when it is a component: "{Count}".
    AnySlot Input;

    /// No value when the input has none.
    virtual void Feed(const BoundValue& value) = 0;

    virtual BindingTarget Output() = 0;

    BindingTarget Find(std::string_view name) override { return name == Result ? Output() : BindingTarget(); }

    std::string Describe() const override;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    /// The component at whose place it works: itself, or the one whose binding names it.
    Component& Place() { return place ? *place : *this; }

private:
    friend class Binding;

    Ref<Component> place;
    Slots slots;

    BOOST_DESCRIBE_CLASS(OperatorBase, (BindingSource), (Result, Input), (), ())
};

/// Makes another value of a bound one. It works inside a binding, `"{Price | IntToCompactFormatOperator}"`, and as a
/// component that offers its result to the bindings on its object and below.
///
///     class IntIsEvenOperator : public Operator<int, bool>
///     {
///         bool Convert(const int& value) override { return value % 2 == 0; }
///     };
template <class In, class Out>
class Operator : public OperatorBase
{
public:
    using DescribedAs = OperatorBase; // for derived classes without members of their own

    BindingTarget Output() override { return {output.Any(), &TypeOf<Observable<Out>>(), {}}; }

    void Feed(const BoundValue& value) override
    {
        In input{};
        if (value.CopyTo(TypeOf<In>(), &input))
            Take(input);
        else
            output.Clear();
    }

protected:
    virtual Out Convert(const In& value) = 0;

    /// For operators whose result goes on changing by itself.
    virtual void Take(const In& value) { output.Set(Convert(value)); }

    Observable<Out> output;
};

} // namespace Engine
