#pragma once

#include "engine/async/Task.h"
#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeArray.h"
#include "game/core/startup/EntryPointLoadRunner.h"

#include <array>
#include <functional>
#include <vector>

namespace KV
{

/// The kinds of work, each with a speed of its own.
enum class VoxelGIPass
{
    Rasterize,
    SunMap,
    OcclusionSlices,
    OcclusionDensity,
    OcclusionFill,
    Surfaces,
    Trace,
    Bounce,
    Filter,
    Pack,
    Count
};

/// Work that can be cut between any two of its units.
struct VoxelGIStep
{
    VoxelGIPass Pass;
    int Count;      // units
    float UnitCost; // how much work each is, as its pass counts it

    /// Schedules some of the units, to begin after that job.
    std::function<JobHandle(int start, int count, const JobHandle& after)> Schedule;
};

/// Runs steps one after another beside the frame, as many in each as their budget allows. It measures how fast each
/// kind of work is on this device.
class VoxelGIPacer : public Living
{
public:
    /// False when the token was cancelled; what was scheduled by then ends all the same.
    Task<bool> RunAsync(std::vector<VoxelGIStep> steps, float budget, Progress progress, Token token);

    /// Waits for the work of this frame.
    void Wait() const { active.Wait(); }

private:
    struct Chunk
    {
        VoxelGIPass Pass;
        float Work;
    };

    JobHandle ScheduleFrame(std::vector<VoxelGIStep>& steps, std::size_t& step, int& done, float budget);
    void Learn();

    // Units of work in a millisecond, to begin with:
    std::array<float, static_cast<std::size_t>(VoxelGIPass::Count)> rates{
        300'000, 10'000, 2'000'000, 2'000'000, 30'000, 30'000, 300, 3'000, 30'000, 100'000};
    std::vector<Chunk> chunks;        // of this frame
    NativeArray<std::int64_t> stamps; // when each began, and the end of all
    JobHandle active;
};

} // namespace KV
