/*
 * Sends each requirement to the one executor that serves its class. The constructor fills a table
 * keyed by type, and both public calls look the executor up there and forward to it.
 */
#include "game/core/requirements/RequirementsExecutor.h"

#include "game/core/FullTypeName.h"

namespace KV
{

RequirementsExecutor::RequirementsExecutor(All<IRequirementExecutor> all)
{
    // The table holds plain pointers, so the executors must outlive this object. A second executor
    // for a type throws here, so the order of registration never decides.
    for (IRequirementExecutor& executor : all)
        if (!executors.emplace(executor.RequirementType(), &executor).second)
            throw ArgumentError("Two executors serve requirements of type " + FullTypeName(executor.RequirementType()) +
                                    ".",
                                "executors");
}

IRequirementExecutor& RequirementsExecutor::GetExecutor(const IRequirement* requirement) const
{
    // The key is the class of the object itself, not IRequirement. Null must not reach typeid,
    // which would throw std::bad_typeid; it ends in the error below with an empty name.
    const auto found = requirement ? executors.find(typeid(*requirement)) : executors.end();
    if (found == executors.end())
        throw InvalidOperationError("No executor found for requirement of type " +
                                    (requirement ? FullTypeName(typeid(*requirement)) : std::string()));
    return *found->second;
}

RequirementResult RequirementsExecutor::Evaluate(const IRequirement* requirement) const
{
    return GetExecutor(requirement).Evaluate(requirement);
}

Task<RequirementResult> RequirementsExecutor::ExecuteAsync(const std::shared_ptr<const IRequirement>& requirement,
                                                           std::string placement, const Token& cancellation) const
{
    // Tested before the lookup, so a cancelled call gives Cancelled even when no executor serves
    // the requirement.
    if (cancellation.IsCancelled()) return Task<RequirementResult>(RequirementResult::Cancelled);
    return GetExecutor(requirement.get()).ExecuteAsync(requirement, std::move(placement), cancellation);
}

} // namespace KV
