/*
 * Runs loading steps in sequence and gives each a part of the progress bar in proportion to its
 * weight. After the first report and after each step it waits for a frame to pass, so that the bar
 * can be drawn before the next step takes over. Cancellation at any of these waits ends the run
 * with false.
 */
#include "game/core/startup/EntryPointLoadRunner.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "engine/core/Math.h"

namespace KV
{

// Range(parent, 0.2, 0.6) turns 0.5 into 0.2 + 0.4 * 0.5 = 0.4.
Progress Range(Progress parent, float start, float end)
{
    if (!parent) return {};
    return [parent = std::move(parent), start, end](float value) { parent(start + (end - start) * Clamp01(value)); };
}

namespace
{

/// As a task of its own, so that whatever a step throws at once counts as its end.
Task<> RunStep(EntryPointLoadStep step, Progress progress)
{
    co_await step.Run(std::move(progress));
}

} // namespace

Task<bool> EntryPointLoadRunner::WaitForProgressFrameAsync(Token cancellation)
{
    // Waits for a new frame and then for its end, so that a whole frame has passed since the last
    // report.
    if (!co_await UnlessCancelled(NextFrame(cancellation))) co_return false;
    co_return co_await UnlessCancelled(Reach(Phase::EndOfFrame, cancellation));
}

Task<bool> EntryPointLoadRunner::RunAsync(std::vector<EntryPointLoadStep> steps, Progress progress, Token cancellation)
{
    if (cancellation.IsCancelled()) co_return false;
    // Calling an empty std::function throws, so a silent one takes its place.
    if (!progress) progress = [](float) {};
    float total = 0, completed = 0;
    for (const EntryPointLoadStep& step : steps)
        total += step.Weight;
    // Without steps there is nothing to wait for, and the bar is full at once.
    progress(steps.empty() ? 1.f : 0.f);
    if (!co_await WaitForProgressFrameAsync(cancellation)) co_return false;

    for (const EntryPointLoadStep& step : steps)
    {
        // Weights 1 and 3 give the first step the part from 0 to 0.25 and the second the part from
        // 0.25 to 1.
        const float start = GetShare(completed, total);
        completed += step.Weight;
        const float end = GetShare(completed, total);
        // A step may ignore the token and end normally, so the token is asked again afterwards.
        if (!co_await UnlessCancelled(RunStep(step, Range(progress, start, end))) || cancellation.IsCancelled())
            co_return false;
        // Fills the step's part even if the step never reported anything.
        progress(end);
        if (!co_await WaitForProgressFrameAsync(cancellation)) co_return false;
    }
    co_return true;
}

Task<bool> EntryPointLoadRunner::RunAsync(std::vector<std::function<Task<>()>> steps, Progress progress,
                                          Token cancellation)
{
    std::vector<EntryPointLoadStep> weighted;
    weighted.reserve(steps.size());
    // These steps can't report progress, so the bar moves only when one has ended. Each keeps the
    // default weight of 1.
    for (std::function<Task<>()>& step : steps)
        weighted.push_back({[step = std::move(step)](const Progress&) { return step(); }});
    return RunAsync(std::move(weighted), std::move(progress), std::move(cancellation));
}

} // namespace KV
