#pragma once

#include <array>
#include <compare>
#include <optional>
#include <string_view>

namespace Durabel
{

/// The version of a program: "1.2", "1.2.0" or "1.2.0.7". A missing part is lower than any other.
class SaveVersion
{
public:
    /// Nothing unless the text has two to four whole numbers.
    static std::optional<SaveVersion> Parse(std::string_view text);

    auto operator<=>(const SaveVersion&) const = default;

private:
    std::array<int, 4> parts{-1, -1, -1, -1};
};

} // namespace Durabel
