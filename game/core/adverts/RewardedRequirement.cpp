/*
 * Lets a player pay a requirement by watching a rewarded advert. ExecuteAsync checks with
 * Evaluate, takes the shared operation, waits for ShowAsync and gives the operation back.
 * ShowAsync turns the advert's callback, a cancellation or an exception into one result.
 */
#include "game/core/adverts/RewardedRequirement.h"

#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/core/Log.h"

namespace KV
{

RequirementResult RewardedRequirementExecutor::Evaluate(const RewardedRequirement& requirement)
{
    // Asked before the adverts service, so a running operation gives Busy and not Unavailable.
    if (operation.IsBusy()) return RequirementResult::Busy;
    try
    {
        return ads.IsRewardedReady(requirement.Placement) ? RequirementResult::Succeeded
                                                          : RequirementResult::Unavailable;
    }
    catch (const std::exception&)
    {
        Log::Exception(std::current_exception(), this);
        return RequirementResult::Failed;
    }
}

Task<RequirementResult>
RewardedRequirementExecutor::ExecuteAsync(std::shared_ptr<const RewardedRequirement> requirement, std::string,
                                          Token cancellation)
{
    if (cancellation.IsCancelled()) co_return RequirementResult::Cancelled;
    const RequirementResult possible = Evaluate(*requirement);
    if (possible != RequirementResult::Succeeded) co_return possible;
    // Evaluate only looks; this call takes the operation.
    if (!operation.TryBegin()) co_return RequirementResult::Busy;
    const auto result = co_await UnlessCancelled(ShowAsync(requirement->Placement, std::move(cancellation)));
    // Has to follow a successful TryBegin, or each later Evaluate on this operation would answer
    // Busy. ShowAsync turns a failed start into a result, so that case gets here too.
    operation.Complete();
    co_return result.value_or(RequirementResult::Cancelled);
}

/// The first answer counts. Only the advert's callback holds it: one that is dropped without a call cancels the task,
/// and one that comes late finds nobody.
Task<RequirementResult> RewardedRequirementExecutor::ShowAsync(AdsPlacement placement, Token cancellation)
{
    using Answer = CompletionSource<RequirementResult>;
    auto answer = std::make_shared<Answer>();
    const Task<RequirementResult> answered = answer->GetTask();
    // Holds the answer weakly, since a strong reference here would keep it alive after the
    // advert's callback is dropped.
    const Subscription cancelled = cancellation.OnCancel([weak = std::weak_ptr<Answer>(answer)] {
        if (const auto open = weak.lock()) open->TrySetResult(RequirementResult::Cancelled);
    });
    try
    {
        ads.ShowRewarded(placement, [answer](bool success) {
            answer->TrySetResult(success ? RequirementResult::Succeeded : RequirementResult::Cancelled);
        });
    }
    catch (const std::exception&)
    {
        Log::Exception(std::current_exception(), this);
        answer->TrySetResult(RequirementResult::Failed);
    }
    // Gives up this coroutine's own reference, which would otherwise keep the answer open for as
    // long as it waits below. The task was taken before for that reason.
    answer.reset();
    co_return co_await answered;
}

} // namespace KV
