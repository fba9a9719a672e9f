#pragma once

#include "engine/data/ResourceReference.h"
#include "engine/ui/Sprite.h"
#include "game/core/inventory/ItemValue.h"

#include <vector>

namespace KV
{

struct ItemConfig
{
    ResourceReference<Sprite> DefaultIcon;
    int InitialQuantity = 0;
    int QuantityPerFlowItem = 1; // what one icon that flies to the currency panel stands for
    int MaxFlowItems = 10;

    bool operator==(const ItemConfig&) const = default;
    BOOST_DESCRIBE_CLASS(ItemConfig, (), (DefaultIcon, InitialQuantity, QuantityPerFlowItem, MaxFlowItems), (), ())
};

struct InventoryItemConfig
{
    ItemType Type = ItemType::None;
    ItemConfig Config;

    bool operator==(const InventoryItemConfig&) const = default;
    BOOST_DESCRIBE_CLASS(InventoryItemConfig, (), (Type, Config), (), ())
};

/// Which items there are. The store knows no others.
class InventoryConfig : public Asset
{
public:
    std::vector<InventoryItemConfig> Items;

    BOOST_DESCRIBE_CLASS(InventoryConfig, (Asset), (Items), (), ())
};

} // namespace KV
