#pragma once

#include "engine/inject/All.h"
#include "game/core/requirements/RequirementExecutor.h"

#include <typeindex>
#include <unordered_map>

namespace KV
{

/// Tells whether the player can pay a price, and lets him pay it. What was paid for is granted by the caller.
class RequirementsExecutor
{
public:
    /// ArgumentError when two executors serve one class.
    explicit RequirementsExecutor(All<IRequirementExecutor> executors);

    RequirementResult Evaluate(const IRequirement* requirement) const;

    Task<RequirementResult> ExecuteAsync(const std::shared_ptr<const IRequirement>& requirement, std::string placement,
                                         const Token& cancellation) const;

private:
    IRequirementExecutor& GetExecutor(const IRequirement* requirement) const;

    std::unordered_map<std::type_index, IRequirementExecutor*> executors;
};

} // namespace KV
