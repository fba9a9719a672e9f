/*
 * Splits dotted text into comparable numbers, kept from the left.
 */
#include "saves/SaveVersion.h"

#include "engine/core/Text.h"

#include <ranges>

namespace Durabel
{

std::optional<SaveVersion> SaveVersion::Parse(std::string_view text)
{
    SaveVersion version;
    std::size_t count = 0;
    for (const auto part : std::views::split(text, '.'))
    {
        const std::optional<int> number = Engine::ParseNumber<int>(std::string_view(part));
        // The count is checked before the store, so a fifth part is refused instead of written
        // past the array.
        if (!number || *number < 0 || count == version.parts.size()) return std::nullopt;
        version.parts[count++] = *number;
    }
    return count >= 2 ? std::optional(version) : std::nullopt;
}

} // namespace Durabel
