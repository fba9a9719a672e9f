#pragma once

#include "engine/async/Cancellation.h"
#include "engine/async/Task.h"
#include "game/common/UsingEngine.h"

#include <functional>
#include <vector>

namespace KV
{

/// Hears how far something is, from 0 to 1. An empty one: nobody listens.
using Progress = std::function<void(float)>;

/// Maps what it gets, clamped, to a part of another bar; nobody listens when nobody listened to that one.
Progress Range(Progress parent, float start, float end);

struct EntryPointLoadStep
{
    std::function<Task<>(Progress)> Run;
    float Weight = 1;
};

/// Runs loading steps one after another, each in a fresh frame, so that a progress bar moves.
class EntryPointLoadRunner
{
public:
    /// False when it was cancelled, true when every step has run. The error of a step ends the run and reaches the
    /// caller.
    static Task<bool> RunAsync(std::vector<EntryPointLoadStep> steps, Progress progress, Token cancellation);

    /// All of equal weight.
    static Task<bool> RunAsync(std::vector<std::function<Task<>()>> steps, Progress progress, Token cancellation);

private:
    static float GetShare(float weight, float totalWeight) { return totalWeight > 0 ? weight / totalWeight : 1; }

    static Task<bool> WaitForProgressFrameAsync(Token cancellation);
};

} // namespace KV
