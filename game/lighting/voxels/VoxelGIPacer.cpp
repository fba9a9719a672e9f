/*
 * Spreads a list of steps over frames and corrects its idea of their speed as it goes. Each frame
 * is one chain of jobs with a time stamp before each chunk and one at the end; once the chain is
 * complete, Learn turns the gaps between stamps into new rates for the next frame. The budget is
 * in milliseconds and must be above 0, or no step would advance.
 */
#include "game/lighting/voxels/VoxelGIPacer.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"

#include <algorithm>
#include <cmath>

namespace KV
{

namespace
{

constexpr int MostChunks = 64;

struct Stamp
{
    NativeArray<std::int64_t> Stamps;
    int Place;

    void Execute() const { Stamps[Place] = Jobs::Timestamp(); }
};

} // namespace

Task<bool> VoxelGIPacer::RunAsync(std::vector<VoxelGIStep> steps, float budget, Progress progress, Token token)
{
    std::size_t step = 0;
    int done = 0;
    while (step < steps.size())
    {
        active = ScheduleFrame(steps, step, done, budget);
        if (!co_await UnlessCancelled(WaitUntil([this] { return active.IsCompleted(); }, token))) co_return false;
        active.Complete();
        Learn();
        if (progress) progress(static_cast<float>(step) / static_cast<float>(steps.size()));
    }
    co_return true;
}

JobHandle VoxelGIPacer::ScheduleFrame(std::vector<VoxelGIStep>& steps, std::size_t& step, int& done, float budget)
{
    chunks.clear();
    stamps = NativeArray<std::int64_t>(MostChunks + 1);
    JobHandle last;
    while (step < steps.size() && budget > 0 && chunks.size() < MostChunks)
    {
        const VoxelGIStep& now = steps[step];
        const float rate = rates[static_cast<std::size_t>(now.Pass)];
        // With 2 ms left, a rate of 300 and a unit cost of 100, 6 units fit. The cap keeps a huge
        // rate from overflowing the int.
        const float affordable = std::min(budget * rate / now.UnitCost, 1e9f);
        // At least one unit is taken, so even a costly one gets done. The inner max keeps the
        // bounds valid for a step without units, which is then simply passed.
        const int count = std::clamp(static_cast<int>(affordable), 1, std::max(1, now.Count - done));
        if (now.Count > 0)
        {
            last = Jobs::Schedule(Stamp{stamps, static_cast<int>(chunks.size())}, last);
            last = now.Schedule(done, count, last);
            chunks.push_back({now.Pass, now.UnitCost * static_cast<float>(count)});
            budget -= now.UnitCost * static_cast<float>(count) / rate;
        }
        done += count;
        if (done >= now.Count) step++, done = 0;
    }
    return Jobs::Schedule(Stamp{stamps, static_cast<int>(chunks.size())}, last);
}

/// In stepped time nothing takes any: then the next frame may take all.
void VoxelGIPacer::Learn()
{
    constexpr float ticksPerMillisecond = 10'000, mostWork = 1e12f;
    for (std::size_t i = 0; i < chunks.size(); i++)
    {
        const auto place = static_cast<int>(i);
        const auto taken = static_cast<float>(stamps[place + 1] - stamps[place]) / ticksPerMillisecond;
        float& rate = rates[static_cast<std::size_t>(chunks[i].Pass)];
        const float measured = taken > 0 ? chunks[i].Work / taken : mostWork;
        // A rate of 300 that measures 600 becomes 450, which evens out single slow frames. After a
        // frame that took no time the rate is mostWork, and averaging from there would take many
        // frames to come down, so the measured value replaces it at once.
        rate = taken > 0 && rate < mostWork ? std::lerp(rate, measured, 0.5f) : measured;
    }
}

} // namespace KV
