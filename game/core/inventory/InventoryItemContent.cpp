/*
 * Grants item content by adding it to the inventory. The constructor checks the amount, but the
 * fields are public, so Add checks it again. Content of another class gives false and leaves the
 * inventory alone.
 */
#include "game/core/inventory/InventoryItemContent.h"

#include "engine/core/Errors.h"

namespace KV
{

InventoryItemContent::InventoryItemContent(ItemType type, int amount) : Type(type), Amount(amount)
{
    if (amount < 0) throw ArgumentOutOfRangeError("amount", std::to_string(amount));
}

bool InventoryItemContentProcessor::TryProcess(const IGameContent& content, IGameContentHandler&,
                                               std::string_view source)
{
    const auto* items = dynamic_cast<const InventoryItemContent*>(&content);
    if (!items) return false;
    inventory.Add(items->Type, items->Amount, source);
    return true;
}

} // namespace KV
