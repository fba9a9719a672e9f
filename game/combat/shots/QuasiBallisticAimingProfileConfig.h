#pragma once

#include "engine/data/Asset.h"
#include "engine/data/TypeOf.h"
#include "game/common/UsingEngine.h"

namespace KV
{

/// How arcs follow from the pitch of a barrel, and how carefully they are sought for a target.
class QuasiBallisticAimingProfileConfig : public Asset
{
public:
    using Asset::Asset;

    float MaximumRangePitch = 45; // here shots fly farthest
    float SolutionDistanceTolerance = 0.001f;
    int OptimizationSamples = 720; // pitches that are tried first
    int OptimizationIterations = 36;
    int RootIterations = 40;

    /// Values with which no arc could be computed give way to the initial ones, with a warning for each.
    void Mend();

    static void Mark(Marks<QuasiBallisticAimingProfileConfig>& marks);

private:
    BOOST_DESCRIBE_CLASS(QuasiBallisticAimingProfileConfig, (Asset),
                         (MaximumRangePitch, SolutionDistanceTolerance, OptimizationSamples, OptimizationIterations,
                          RootIterations),
                         (), ())
};

} // namespace KV
