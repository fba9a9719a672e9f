/*
 * Pairs a price in one kind of item with the executor that tests it and pays it. Evaluate changes
 * nothing, so a success there reserves nothing: ExecuteAsync compares the quantity again when it
 * spends. The executor keeps a reference to the inventory, which must outlive it.
 */
#pragma once

#include "game/core/inventory/InventoryStorage.h"
#include "game/core/requirements/RequirementExecutor.h"

namespace KV
{

/// Pay items.
class InventoryItemRequirement : public IRequirement
{
public:
    ItemValue Value;

    BOOST_DESCRIBE_CLASS(InventoryItemRequirement, (IRequirement), (Value), (), ())
};

/// Spends them, with the placement as the cause.
class InventoryItemExecutor : public RequirementExecutor<InventoryItemRequirement>
{
public:
    explicit InventoryItemExecutor(InventoryStorage& inventory) : inventory(inventory) {}

protected:
    RequirementResult Evaluate(const InventoryItemRequirement& requirement) override;
    Task<RequirementResult> ExecuteAsync(std::shared_ptr<const InventoryItemRequirement> requirement,
                                         std::string placement, Token cancellation) override;

private:
    InventoryStorage& inventory;
};

} // namespace KV
