#include "game/common/CompactNumberFormatter.h"

#include "engine/core/Text.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace KV
{

namespace
{

constexpr std::array<std::string_view, 5> Suffixes{"", "K", "M", "B", "T"};
constexpr std::uint64_t LeastShortened = 10'000;
constexpr int MostDecimals = 9;

/// What stands behind the number, point included: nothing for a whole one.
std::string Decimals(std::uint64_t rest, std::uint64_t unit, int count)
{
    std::string digits =
        ToText(static_cast<std::uint64_t>(static_cast<unsigned __int128>(rest) * 1'000'000'000 / unit));
    digits.insert(0, MostDecimals - digits.size(), '0');
    digits.resize(static_cast<std::size_t>(count));
    digits.resize(digits.find_last_not_of('0') + 1);
    return digits.empty() ? "" : "." + digits;
}

} // namespace

std::string CompactNumberFormatter::Format(std::int64_t value, int decimals)
{
    // The smallest number has no positive twin among the signed ones.
    const std::uint64_t amount = value < 0 ? -static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    if (amount < LeastShortened) return ToText(value);

    std::uint64_t unit = 1000;
    std::size_t suffix = 1;
    for (; suffix + 1 < Suffixes.size() && amount / unit >= 1000; suffix++)
        unit *= 1000;

    std::string text = value < 0 ? "-" : "";
    text += ToText(amount / unit);
    text += Decimals(amount % unit, unit, std::clamp(decimals, 0, MostDecimals));
    return text.append(Suffixes[suffix]);
}

} // namespace KV
