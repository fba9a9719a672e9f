#pragma once

#include "engine/core/Random.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <iterator>

namespace KV
{

/// Chances in proportion to weights.
class WeightedRandom
{
public:
    /// Points to the chosen entry, or is null for an empty list, for which nothing is drawn; otherwise it draws once.
    /// `weight` is a member, or a function of an entry:
    ///
    ///     const EmojiStyle* style = WeightedRandom::Pick(styles, &EmojiStyle::Weight);
    ///
    /// When all weights are 0, the last entry is chosen.
    template <class Entries, class Weight>
    static auto Pick(const Entries& entries, Weight weight) -> decltype(std::data(entries))
    {
        const auto* entry = std::data(entries);
        const auto* end = entry + std::size(entries);
        if (entry == end) return nullptr;

        float total = 0;
        for (const auto& each : entries)
            total += std::invoke(weight, each);

        float rest = Random::Current().Value() * total;
        for (; entry != end - 1; entry++)
        {
            rest -= std::invoke(weight, *entry);
            if (rest < 0) break;
        }
        return entry;
    }
};

/// One of them, each as likely as the others. There must be one.
template <class Entries>
const auto& PickAny(const Entries& entries)
{
    return entries[static_cast<std::size_t>(Random::Current().Range(0, static_cast<int>(std::size(entries))))];
}

} // namespace KV
