/*
 * Meets a requirement by buying its product. Evaluate only asks the purchase service, while
 * ExecuteAsync buys and hands on the result code alone: the transaction id and the granted items
 * stay behind.
 */
#include "game/core/purchases/IapRequirement.h"

namespace KV
{

RequirementResult IapRequirementExecutor::Evaluate(const IapRequirement& requirement)
{
    // Asked first, so a running purchase gives Busy even for an unavailable product.
    if (purchases.IsBusy()) return RequirementResult::Busy;
    return purchases.GetProduct(requirement.Product).IsAvailable ? RequirementResult::Succeeded
                                                                 : RequirementResult::Unavailable;
}

Task<RequirementResult> IapRequirementExecutor::ExecuteAsync(std::shared_ptr<const IapRequirement> requirement,
                                                             std::string placement, Token cancellation)
{
    const IapPurchaseResult result =
        co_await purchases.PurchaseAsync(requirement->Product, std::move(placement), std::move(cancellation));
    co_return result.Result;
}

} // namespace KV
