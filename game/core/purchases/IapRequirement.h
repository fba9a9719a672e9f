/*
 * Makes a product sold for money usable as a requirement. Callers reach the typed overrides of the
 * executor through RequirementExecutor, which casts the requirement before it forwards the call.
 */
#pragma once

#include "game/core/purchases/IIapPurchaseService.h"

namespace KV
{

/// Buy a product.
class IapRequirement : public IRequirement
{
public:
    std::shared_ptr<IapProductConfig> Product;

    BOOST_DESCRIBE_CLASS(IapRequirement, (IRequirement), (Product), (), ())
};

/// The purchase service checks everything else by itself.
class IapRequirementExecutor : public RequirementExecutor<IapRequirement>
{
public:
    explicit IapRequirementExecutor(IIapPurchaseService& purchases) : purchases(purchases) {}

protected:
    RequirementResult Evaluate(const IapRequirement& requirement) override;
    Task<RequirementResult> ExecuteAsync(std::shared_ptr<const IapRequirement> requirement, std::string placement,
                                         Token cancellation) override;

private:
    // Not owned: the service must outlive this executor and the purchases it has begun.
    IIapPurchaseService& purchases;
};

} // namespace KV
