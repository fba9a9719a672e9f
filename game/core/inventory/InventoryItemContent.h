/*
 * Describes a grant of items as plain data and pairs it with the processor that puts it into the
 * inventory. The processor recognises the content by its dynamic type. It holds the inventory by
 * reference, so the inventory must outlive it.
 */
#pragma once

#include "game/core/granting/GameContentGrantingSystem.h"
#include "game/core/inventory/InventoryStorage.h"

namespace KV
{

/// So many items of one kind.
class InventoryItemContent : public IGameContent
{
public:
    InventoryItemContent() = default;
    InventoryItemContent(ItemType type, int amount);

    ItemType Type = ItemType::None;
    int Amount = 0;

    BOOST_DESCRIBE_CLASS(InventoryItemContent, (IGameContent), (Type, Amount), (), ())
};

class InventoryItemContentProcessor : public IGameContentProcessor
{
public:
    explicit InventoryItemContentProcessor(InventoryStorage& inventory) : inventory(inventory) {}

    bool TryProcess(const IGameContent& content, IGameContentHandler& handler, std::string_view source) override;

private:
    InventoryStorage& inventory;
};

} // namespace KV
