/*
 * Pins down which steps an effect operation passes on to its publication, and in what order.
 * Recorder adds one letter for each step that reaches it, so a whole story can be compared as a
 * short string. The first test calls the steps by hand, also twice or in conflict; the second lets
 * ExecuteAsync take them once readiness is known.
 */
#include "engine/core/Errors.h"
#include "tests/voxels/DamageWorld.h"

#include <gtest/gtest.h>

using namespace Cindrel;
using namespace Engine;
using Operation = VoxelDestructionEffectOperation;
using Result = VoxelDestructionEffectResult;

namespace
{

/// Writes down what it is told: v(alidate), m (commit), p(ublish), c(ancel).
struct Recorder : VoxelDestructionEffectPublication
{
    bool ValidateCanPublish() override { return Note('v'); }

    void CommitPreparedState() override { Note('m'); }

    void Publish() override { Note('p'); }

    void Cancel() override { Note('c'); }

    // Returns true so that validation agrees and can be written in one line.
    bool Note(char step)
    {
        Steps += step;
        return true;
    }

    std::string Steps;
};

TEST(DestructionEffects, TakeEachStepOnce)
{
    // On the left are the calls, on the right what reaches the recorder. "p" alone commits first,
    // hence "mp". After publishing, a cancel is ignored, but after a mere commit it still gets
    // through.
    const std::pair<const char*, const char*> stories[] = {
        {"pp", "mp"}, {"mp", "mp"}, {"cc", "c"}, {"pc", "mp"}, {"cp", "c"}, {"mc", "mc"}, {"vmv", "vm"}, {"pv", "mp"},
    };
    for (const auto& [calls, steps] : stories)
    {
        const auto recorder = std::make_shared<Recorder>();
        const Operation operation(Result{}, recorder);
        for (const char call : std::string(calls))
        {
            // Calls go through a new copy each time, so the steps already taken must be shared
            // between copies.
            const Operation copy = operation; // is the same
            if (call == 'v') EXPECT_TRUE(copy.ValidateCanPublish());
            if (call == 'm') copy.CommitPreparedState();
            if (call == 'p') copy.Publish();
            if (call == 'c') copy.Cancel();
        }
        EXPECT_EQ(recorder->Steps, steps) << calls;
    }
    // Without a publication the steps do nothing and validation agrees.
    const Operation nothing;
    nothing.Publish();
    nothing.Cancel();
    EXPECT_TRUE(nothing.ValidateCanPublish());
    EXPECT_EQ(nothing.GetCompletedResultOrDefault(), Result());
    // Sums add the two numbers, and one true flag is enough: 2 + 3 = 5, 1 + 0 = 1.
    EXPECT_EQ(Result(2, 1, false) + Result(3, 0, true), Result(5, 1, true));
}

TEST(DestructionEffects, CanPlayByThemselves)
{
    const Application application;
    for (const bool isReady : {true, false})
    {
        const auto recorder = std::make_shared<Recorder>();
        CompletionSource<bool> readiness;
        CompletionSource<Result> completion;
        const Task<Result> played = Operation(readiness.GetTask(), completion.GetTask(), recorder, {}).ExecuteAsync();
        EXPECT_EQ(recorder->Steps, "");
        readiness.TrySetResult(isReady);
        EXPECT_EQ(recorder->Steps, isReady ? "vmp" : "c");
        // When not ready it ends at once with an empty result, and the completion set below must
        // not change that.
        EXPECT_EQ(played.IsDone(), !isReady);
        completion.TrySetResult(Result{4, 0, false});
        EXPECT_EQ(played.Result(), isReady ? Result(4, 0, false) : Result());
    }
    const auto recorder = std::make_shared<Recorder>();
    CompletionSource<bool> readiness;
    const Task<Result> failed = Operation(readiness.GetTask(), Result(), recorder, {}).ExecuteAsync();
    readiness.TrySetFailed(std::make_exception_ptr(InvalidOperationError("It can't be prepared.")));
    EXPECT_TRUE(failed.IsFailed());
    // Failed readiness also cancels, so what was prepared is given back before the failure is
    // passed on.
    EXPECT_EQ(recorder->Steps, "c");
}

} // namespace
