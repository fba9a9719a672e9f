/*
 * Turns the values of bound slots into the argument list of a localized text. ArgumentsOf goes
 * through the slots in order and gives up as a whole at the first one without a value.
 */
#include "game/core/localization/LocalizedStringArguments.h"

namespace KV
{

namespace
{

template <class T>
const T* As(const BoundValue& value)
{
    // The types must be equal, which is what makes the cast valid; a merely convertible type gives
    // null.
    return *value.Type == TypeOf<T>() ? static_cast<const T*>(value.Address) : nullptr;
}

/// Numbers stay numbers, because a text may say how they are written.
TextArgument ToArgument(const BoundValue& value)
{
    if (const auto* text = As<LocalizedString>(value)) return *text;
    if (value.Type->Kind() == TypeKind::Integer) return value.Type->GetInteger(value.Address);
    if (const auto* number = As<float>(value)) return *number;
    if (const auto* number = As<double>(value)) return *number;
    return value.ToText();
}

} // namespace

std::optional<std::vector<TextArgument>> ArgumentsOf(const std::vector<AnySlot>& parameters)
{
    std::vector<TextArgument> arguments;
    for (const AnySlot& parameter : parameters)
    {
        const BoundValue value = parameter.Value();
        if (!value) return std::nullopt;
        // A list is spliced in: slots with 5, the list (7, 8) and 9 give the four arguments 5, 7,
        // 8, 9.
        if (const auto* several = As<LocalizedStringArguments>(value))
            arguments.insert(arguments.end(), several->Values.begin(), several->Values.end());
        else
            arguments.push_back(ToArgument(value));
    }
    return arguments;
}

} // namespace KV
