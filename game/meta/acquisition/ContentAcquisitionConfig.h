#pragma once

#include "game/core/inventory/ItemValue.h"
#include "game/core/requirements/RequirementExecutor.h"
#include "game/core/restrictions/IRestriction.h"

namespace KV
{

/// How the player gets a piece of content: all gates must pass, then he pays by the method.
struct ContentAcquisitionConfig
{
    Restrictions Gates;
    std::shared_ptr<IRequirement> Method;
};
BOOST_DESCRIBE_STRUCT(ContentAcquisitionConfig, (), (Gates, Method))

/// What screens ask about a piece of content.
struct ContentAcquisitionState
{
    RequirementResult Result = RequirementResult::Unavailable;
    std::shared_ptr<const IRequirement> Method;
    std::shared_ptr<const IRestriction> UnmetGate; // the first one, where the result is Restricted

    bool CanAcquire() const { return Result == RequirementResult::Succeeded; }

    bool IsOwned() const { return Result == RequirementResult::AlreadyOwned; }

    bool IsBusy() const { return Result == RequirementResult::Busy; }

    bool IsLocked() const
    {
        return Result == RequirementResult::Unavailable || Result == RequirementResult::Restricted;
    }

    /// None where it costs no items.
    ItemValue ItemPrice() const;

    bool CanBuyWithItems() const { return CanAcquire() && ItemPrice().Item != ItemType::None; }
};

} // namespace KV
