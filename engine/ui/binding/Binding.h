#pragma once

#include "engine/data/LocalizedString.h"
#include "engine/ui/binding/BindingExpression.h"
#include "engine/ui/binding/BindingPath.h"
#include "engine/ui/binding/BoundValue.h"

#include <memory>

namespace Engine
{

class OperatorBase;

/// Reads the value of a binding's text at a component's place, and tells when it changes:
///
///     Binding binding("{OwnedCount} / {TotalCount}", [this] { Refresh(); });
///     binding.Connect(*this);
///     binding.Read(TypeOf<std::string>(), &text);
class Binding
{
public:
    /// `changed` is not called from inside Connect.
    Binding(std::string_view text, std::move_only_function<void()> changed);
    ~Binding();

    void Connect(Component& place);
    void Disconnect();

    /// None while one of the paths has none. Valid until something changes. Values that stand among words go through
    /// `guard` if there is one.
    BoundValue Value(TextGuard guard = nullptr);

    /// Copies the value to a place for that type. False, and nothing written, when there is none, and where the type
    /// doesn't fit, which is logged once.
    bool Read(const TypeInfo& type, void* to);

    /// Sets the variable behind a single path without operators. False when there is none.
    bool Write(const TypeInfo& type, const void* from);

    /// What a single path leads to, for those who bind to events, commands and collections.
    BindingTarget Target() const;

private:
    struct Part
    {
        std::unique_ptr<BindingPath> Path;
        std::vector<std::shared_ptr<OperatorBase>> Operators;
        std::vector<Subscription> Values; // of the path's variable and of what the operators make of it
        bool IsNegated = false;
        bool Opposite = false; // the negated value
    };

    void MakeOperators(Part& part, const std::vector<std::string>& names);
    void Watch(Part& part);
    void Feed(Part& part, std::size_t index);
    void Change();
    static BoundValue ValueOf(const Part& part, std::size_t operators);
    BoundValue ValueOf(Part& part);
    void LogUnfit(const TypeInfo& from, const TypeInfo& to);

    BindingExpression expression;
    std::move_only_function<void()> changed;
    std::vector<Part> parts;
    std::string text; // the value when there are words around the paths
    Ref<Component> place;
    Subscription language;
    bool isConnecting = false, isLogged = false;
};

} // namespace Engine
