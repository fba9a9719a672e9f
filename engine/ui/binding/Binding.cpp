/*
 * Turns the text of a binding into a live value. Each part has a path to a variable and a chain of
 * operators: Watch subscribes to the variable and to the operators' outputs, Feed carries a value
 * one step along, and Change tells the owner at the end. The owner is told only that something
 * changed, and fetches the value itself through Value or Read.
 */
#include "engine/ui/binding/Binding.h"

#include "engine/core/Log.h"
#include "engine/data/Localization.h"
#include "engine/data/TextContent.h"
#include "engine/data/TypeRegistry.h"
#include "engine/ui/binding/Operator.h"

#include <fmt/format.h>

namespace Engine
{

Binding::Binding(std::string_view text, std::move_only_function<void()> changed)
    : expression(BindingExpression::Parse(text)), changed(std::move(changed))
{
    parts.resize(expression.Parts.size());
    for (std::size_t i = 0; i < parts.size(); i++)
    {
        const BindingExpression::Part& written = expression.Parts[i];
        parts[i].IsNegated = written.IsNegated;
        // The callback captures this and the index, so a Binding has to stay at its address. It
        // runs when the path leads elsewhere: the subscriptions must move to the new variable
        // before the owner hears of it and reads.
        parts[i].Path = std::make_unique<BindingPath>(written.Path, [this, i] {
            Watch(parts[i]);
            Change();
        });
    }
}

Binding::~Binding() = default;

void Binding::Connect(Component& component)
{
    place = component;
    isConnecting = true;
    for (std::size_t i = 0; i < parts.size(); i++)
    {
        // Operators are kept through Disconnect, so a later Connect reuses them.
        if (parts[i].Operators.empty()) MakeOperators(parts[i], expression.Parts[i].Operators);
        parts[i].Path->Connect(component);
        Watch(parts[i]);
    }
    if (Localization* localization = Localization::Find())
        language = localization->Changed.Subscribe([this] { Change(); });
    isConnecting = false;
}

void Binding::Disconnect()
{
    for (Part& part : parts)
    {
        part.Values.clear();
        part.Path->Disconnect();
    }
    language.Reset();
}

void Binding::MakeOperators(Part& part, const std::vector<std::string>& names)
{
    for (const std::string& name : names)
    {
        const TypeInfo* type = TypeRegistry::Current().Find(name);
        const std::optional<std::ptrdiff_t> offset = type ? type->OffsetOf(TypeOf<OperatorBase>()) : std::nullopt;
        if (!offset)
        {
            Log::Error(fmt::format("There is no operator {}.", name), place.Get());
            // An unknown operator is left out, and the others still form a chain.
            continue;
        }
        const std::shared_ptr<void> made = type->Make();
        // Make returns the whole object untyped, and its OperatorBase may not lie at the start:
        // with an offset of 16 the cast adds 16 bytes. The stored pointer shares ownership of the
        // whole object, not of the base alone.
        part.Operators.emplace_back(made,
                                    reinterpret_cast<OperatorBase*>(static_cast<std::byte*>(made.get()) + *offset));
        part.Operators.back()->place = place;
    }
}

/// Follows the variable at the path's end, and hands on each value from operator to operator.
void Binding::Watch(Part& part)
{
    part.Values.clear();
    const auto variable = std::dynamic_pointer_cast<AnyVariable>(part.Path->Target().Target);
    for (std::size_t i = 0; i < part.Operators.size(); i++)
    {
        // Fed before its output is followed, so this first value can't reach the owner through it,
        // while the next operator already finds an output to read.
        Feed(part, i);
        const auto output = std::static_pointer_cast<AnyVariable>(part.Operators[i]->Output().Target);
        part.Values.push_back(output->Follow([this, &part, i] { Feed(part, i + 1); }));
    }
    if (variable) part.Values.push_back(variable->Follow([this, &part] { Feed(part, 0); }));
}

void Binding::Feed(Part& part, std::size_t index)
{
    // With two operators, a new variable value feeds 0, the output of that feeds 1, and the output
    // of 1 arrives with index 2, which is the end of the chain.
    if (index == part.Operators.size())
        Change();
    else
        part.Operators[index]->Feed(ValueOf(part, index));
}

void Binding::Change()
{
    if (!isConnecting) changed();
}

/// After the first so many operators.
BoundValue Binding::ValueOf(const Part& part, std::size_t operators)
{
    const BindingTarget member = operators ? part.Operators[operators - 1]->Output() : part.Path->Target();
    const auto variable = std::dynamic_pointer_cast<AnyVariable>(member.Target);
    return variable ? BoundValue::Of(*variable, member.Type->Element()) : BoundValue();
}

BoundValue Binding::ValueOf(Part& part)
{
    BoundValue value = ValueOf(part, part.Operators.size());
    if (!value || !part.IsNegated) return value;
    // A value that is no bool gives false here and is logged. The result lies in the part itself,
    // so the next call overwrites it.
    part.Opposite = value.Type->Kind() == TypeKind::Bool && !*static_cast<const bool*>(value.Address);
    if (value.Type->Kind() != TypeKind::Bool) LogUnfit(*value.Type, TypeOf<bool>());
    return {&TypeOf<bool>(), &part.Opposite};
}

BoundValue Binding::Value(TextGuard guard)
{
    if (expression.IsPlain()) return ValueOf(parts.front());
    text.clear();
    for (std::size_t i = 0; i < parts.size(); i++)
    {
        const BoundValue value = ValueOf(parts[i]);
        // One part without a value leaves the whole text without one, rather than with a gap.
        if (!value) return {};
        const std::string shown = value.ToText();
        // For "{A} / {B}" with the values 3 and 10, the first round adds "3" and the second " /
        // 10".
        text += expression.Parts[i].Before + (guard ? guard(shown) : shown);
    }
    text += expression.After;
    return {&TypeOf<std::string>(), &text};
}

bool Binding::Read(const TypeInfo& type, void* to)
{
    const BoundValue value = Value(type == TypeOf<TextContent>() ? &TextContent::Guard : nullptr);
    if (!value) return false;
    if (value.CopyTo(type, to)) return true;
    LogUnfit(*value.Type, type);
    return false;
}

bool Binding::Write(const TypeInfo& type, const void* from)
{
    // A value can't be carried back through words, a negation or operators, so only a bare path is
    // written to.
    if (!expression.IsPlain() || parts.front().IsNegated || !parts.front().Operators.empty()) return false;
    const BindingTarget member = Target();
    const auto variable = std::dynamic_pointer_cast<AnyVariable>(member.Target);
    // Assign gets a bare address, so the types must be equal; nothing is converted here.
    if (!variable || !(member.Type->Element() == type)) return false;
    variable->Assign(from);
    return true;
}

BindingTarget Binding::Target() const
{
    return expression.IsPlain() ? parts.front().Path->Target() : BindingTarget();
}

void Binding::LogUnfit(const TypeInfo& from, const TypeInfo& to)
{
    // One flag serves the binding's whole life: later misfits stay silent, even between other
    // types.
    if (std::exchange(isLogged, true)) return;
    Log::Error(fmt::format("A {} can't be bound to a {}.", from.Name(), to.Name()), place.Get());
}

} // namespace Engine
