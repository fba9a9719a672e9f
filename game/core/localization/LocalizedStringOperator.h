#pragma once

#include "engine/ui/binding/Slot.h"
#include "game/core/localization/TextOperator.h"

#include <vector>

namespace KV
{

/// Offers an authored text, filled with bound values, to the bindings on its object and below:
///
///     "LocalizedStringOperator": { "LocalizedString": "@Duels/From", "Parameters": ["{Count}"] }, "Text": "{Result}"
///
/// It has none until all values are there.
class LocalizedStringOperator : public BindingSource
{
public:
    std::string Result = "Result";

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    BindingTarget Find(std::string_view name) override;

    std::string Describe() const override { return "LocalizedStringOperator"; }

private:
    void Refresh();

    LocalizedString localizedString;
    std::vector<AnySlot> parameters;
    Slots slots;
    Observable<LocalizedString> exposedProperty;

    BOOST_DESCRIBE_CLASS(LocalizedStringOperator, (BindingSource), (Result), (), (localizedString, parameters))
};

/// For what takes plain text only: the text as it reads in the language of the moment.
class LocalizedStringToStringOperator : public TextOperator<LocalizedString>
{
    std::string Convert(const LocalizedString& value) override { return value.ToText(); }
};

} // namespace KV
