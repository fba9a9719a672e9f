#pragma once

#include "engine/ui/binding/Slot.h"
#include "game/common/UsingEngine.h"

#include <optional>
#include <vector>

namespace KV
{

/// Several arguments of a text that a view model offers as one value. They count one by one.
struct LocalizedStringArguments
{
    std::vector<TextArgument> Values;

    bool operator==(const LocalizedStringArguments&) const = default;
};

/// The values of these slots as arguments, in their order; nothing while one of them has none.
std::optional<std::vector<TextArgument>> ArgumentsOf(const std::vector<AnySlot>& parameters);

} // namespace KV
