/*
 * Answers item requirements from the inventory: Evaluate only looks, ExecuteAsync spends. Both
 * turn the yes or no of the inventory into the same two results.
 */
#include "game/core/inventory/InventoryItemRequirement.h"

namespace KV
{

namespace
{

RequirementResult SucceededIf(bool isEnough)
{
    return isEnough ? RequirementResult::Succeeded : RequirementResult::InsufficientResources;
}

} // namespace

RequirementResult InventoryItemExecutor::Evaluate(const InventoryItemRequirement& requirement)
{
    return SucceededIf(inventory.Has(requirement.Value));
}

Task<RequirementResult> InventoryItemExecutor::ExecuteAsync(std::shared_ptr<const InventoryItemRequirement> requirement,
                                                            std::string placement, Token cancellation)
{
    // Checked before the spending, so a cancelled call takes nothing. Past this line the spending
    // runs at once, and the token isn't asked again.
    if (cancellation.IsCancelled()) return Task<RequirementResult>(RequirementResult::Cancelled);
    return Task<RequirementResult>(SucceededIf(inventory.TrySpend(requirement->Value, placement)));
}

} // namespace KV
