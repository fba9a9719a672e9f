#pragma once

#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <cstdint>

namespace KV
{

enum class ItemType : std::uint8_t
{
    None,
    SoftCurrency,
    HardCurrency,
    Components
};
BOOST_DESCRIBE_ENUM(ItemType, None, SoftCurrency, HardCurrency, Components)

/// Whether it is one of the kinds above: saves and documents bring any number.
bool IsCurrency(ItemType type);

/// So many of these: the form of every price and reward.
struct ItemValue
{
    ItemType Item = ItemType::None;
    int Value = 0;

    /// Whether it can be a price or a reward.
    bool IsPositive() const { return IsCurrency(Item) && Value > 0; }

    bool operator==(const ItemValue&) const = default;

    static void Mark(Marks<ItemValue>& marks) { marks.Row(); }

    BOOST_DESCRIBE_CLASS(ItemValue, (), (Item, Value), (), ())
};

} // namespace KV
