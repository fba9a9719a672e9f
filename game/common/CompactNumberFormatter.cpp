/*
 * Shortens large amounts by picking a power of 1000, writing the whole units, then adding cut
 * decimals and the suffix. All of it is integer arithmetic, so no floating-point rounding can
 * raise an amount.
 */
#include "game/common/CompactNumberFormatter.h"

#include "engine/core/Text.h"
#include "engine/data/Localization.h"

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

/// Nothing for a whole number.
std::string DecimalsOf(std::uint64_t rest, std::uint64_t unit, int count)
{
    // The rest can be just below 10^12, and its product with 10^9 exceeds 64 bits. As the rest is
    // less than the unit, the result has at most nine digits.
    std::string digits =
        ToText(static_cast<std::uint64_t>(static_cast<unsigned __int128>(rest) * 1'000'000'000 / unit));
    // Restores leading zeros: a rest of 50 in 1000 gives 50000000, which must become 050000000.
    digits.insert(0, MostDecimals - digits.size(), '0');
    digits.resize(static_cast<std::size_t>(count));
    // If only zeros are left, nothing is found, and npos + 1 wraps to 0: the text is empty.
    return digits.substr(0, digits.find_last_not_of('0') + 1);
}

std::string Join(const std::string& whole, const std::string& decimals)
{
    if (decimals.empty()) return whole;
    const Localization* const texts = Localization::Find();
    const std::string* const pattern = texts ? texts->Find("Game", "Decimal") : nullptr;
    return FillPattern(pattern ? *pattern : "{0}.{1}", whole, decimals);
}

} // namespace

std::string CompactNumberFormatter::Format(std::int64_t value, int decimals)
{
    // The smallest number has no positive twin among the signed ones.
    const std::uint64_t amount = value < 0 ? -static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    if (amount < LeastShortened) return ToText(value);

    std::uint64_t unit = 1000;
    std::size_t suffix = 1;
    // 1,000,000 is still 1000 K and so moves on to 1 M. The last suffix has no upper limit: 5 *
    // 10^15 is 5000T.
    for (; suffix + 1 < Suffixes.size() && amount / unit >= 1000; suffix++)
        unit *= 1000;

    const std::string whole = (value < 0 ? "-" : "") + ToText(amount / unit);
    // 12,345 with one decimal has the rest 345, cut to "3": 12.3K.
    return Join(whole, DecimalsOf(amount % unit, unit, std::clamp(decimals, 0, MostDecimals))).append(Suffixes[suffix]);
}

} // namespace KV
