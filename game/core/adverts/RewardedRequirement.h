#pragma once

#include "game/core/adverts/ExternalRequirementOperation.h"
#include "game/core/adverts/IAdsService.h"
#include "game/core/requirements/RequirementExecutor.h"

namespace KV
{

/// Watch an advert to its end.
class RewardedRequirement : public IRequirement
{
public:
    AdsPlacement Placement = AdsPlacement::None;

    BOOST_DESCRIBE_CLASS(RewardedRequirement, (IRequirement), (Placement), (), ())
};

/// Whoever cancels while the advert is on the screen gets no reward, even when the player watches it to its end.
class RewardedRequirementExecutor : public RequirementExecutor<RewardedRequirement>
{
public:
    RewardedRequirementExecutor(IAdsService& ads, ExternalRequirementOperation& operation)
        : ads(ads), operation(operation)
    {}

protected:
    RequirementResult Evaluate(const RewardedRequirement& requirement) override;
    Task<RequirementResult> ExecuteAsync(std::shared_ptr<const RewardedRequirement> requirement, std::string placement,
                                         Token cancellation) override;

private:
    Task<RequirementResult> ShowAsync(AdsPlacement placement, Token cancellation);

    IAdsService& ads;
    ExternalRequirementOperation& operation;
};

} // namespace KV
