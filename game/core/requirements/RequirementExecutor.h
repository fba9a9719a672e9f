/*
 * Defines requirements as data and executors as the code that meets them. Callers know only the
 * two interfaces. RequirementExecutor stands between: its public overrides cast the requirement to
 * T and forward to protected overloads of the same names, which a concrete executor implements.
 */
#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "engine/core/Errors.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

#include <string>
#include <typeinfo>

namespace KV
{

// Evaluate and ExecuteAsync share these values. Succeeded from Evaluate means that the requirement
// could be met, from ExecuteAsync that it was.
enum class RequirementResult
{
    Succeeded,
    Cancelled,
    InsufficientResources,
    Unavailable,
    Pending,
    Failed,
    Busy,
    Restricted,
    AlreadyOwned
};
BOOST_DESCRIBE_ENUM(RequirementResult, Succeeded, Cancelled, InsufficientResources, Unavailable, Pending, Failed, Busy,
                    Restricted, AlreadyOwned)

/// The price of something, as authored data.
class IRequirement
{
public:
    // A virtual member is also what lets typeid and dynamic_cast see the real class of a
    // requirement.
    virtual ~IRequirement() = default;

    BOOST_DESCRIBE_CLASS(IRequirement, (), (), (), ())
};

/// The content is free.
class AutomaticRequirement : public IRequirement
{
public:
    BOOST_DESCRIBE_CLASS(AutomaticRequirement, (IRequirement), (), (), ())
};

/// Knows how requirements of one class are met.
class IRequirementExecutor : public Living
{
public:
    virtual const std::type_info& RequirementType() const = 0;

    /// Whether it could be met now.
    virtual RequirementResult Evaluate(const IRequirement* requirement) = 0;

    /// Meets it. `placement` names where the wish comes from. The requirement outlives the task.
    virtual Task<RequirementResult> ExecuteAsync(std::shared_ptr<const IRequirement> requirement, std::string placement,
                                                 Token cancellation) = 0;
};

/// Base of all executors: one for each class of requirements. A requirement of another class is an InvalidCastError.
template <class T>
class RequirementExecutor : public IRequirementExecutor
{
public:
    // This is T itself. RequirementsExecutor looks up the exact class, so a requirement derived
    // from T needs its own executor, although Cast would accept it here.
    const std::type_info& RequirementType() const override { return typeid(T); }

    // Cast returns a const T&, which selects the typed overload; with the pointer the function
    // would call itself.
    RequirementResult Evaluate(const IRequirement* requirement) override { return Evaluate(Cast(requirement)); }

    Task<RequirementResult> ExecuteAsync(std::shared_ptr<const IRequirement> requirement, std::string placement,
                                         Token cancellation) override
    {
        // The new pointer shares ownership with the given one, so whoever holds it keeps the whole
        // requirement alive. The cast happens before the typed overload is called, so a wrong
        // class throws straight at the caller.
        return ExecuteAsync(std::shared_ptr<const T>(requirement, &Cast(requirement.get())), std::move(placement),
                            std::move(cancellation));
    }

protected:
    virtual RequirementResult Evaluate(const T& requirement) = 0;
    // The requirement is never null when it comes through the public overload.
    virtual Task<RequirementResult> ExecuteAsync(std::shared_ptr<const T> requirement, std::string placement,
                                                 Token cancellation) = 0;

private:
    static const T& Cast(const IRequirement* requirement)
    {
        // A null requirement gives null as well and ends in the same error as a wrong class.
        const T* known = dynamic_cast<const T*>(requirement);
        if (!known) throw InvalidCastError("The requirement is of another type than its executor.");
        return *known;
    }
};

class AutomaticRequirementExecutor : public RequirementExecutor<AutomaticRequirement>
{
protected:
    RequirementResult Evaluate(const AutomaticRequirement&) override { return RequirementResult::Succeeded; }

    Task<RequirementResult> ExecuteAsync(std::shared_ptr<const AutomaticRequirement>, std::string,
                                         Token cancellation) override
    {
        // Nothing is waited for, so only a cancellation from before the call counts.
        return Task<RequirementResult>(cancellation.IsCancelled() ? RequirementResult::Cancelled
                                                                  : RequirementResult::Succeeded);
    }
};

} // namespace KV
