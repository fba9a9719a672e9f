#pragma once

#include "engine/data/Asset.h"
#include "game/common/UsingEngine.h"

#include <string>
#include <vector>

namespace KV
{

/// How far players come in the game: its milestones, in the order in which they are reached.
class AnalyticsConfig : public Asset
{
public:
    using Asset::Asset;

    struct FunnelStep
    {
        std::string EventId;  // what was reported, and in which level: "LevelStarted_3"
        std::string StepName; // what the publisher calls it

        static void Mark(Marks<FunnelStep>& marks) { marks.Row(); }

        BOOST_DESCRIBE_CLASS(FunnelStep, (), (EventId, StepName), (), ())
    };

    std::vector<FunnelStep> FunnelSteps;

private:
    BOOST_DESCRIBE_CLASS(AnalyticsConfig, (Asset), (FunnelSteps), (), ())
};

} // namespace KV
