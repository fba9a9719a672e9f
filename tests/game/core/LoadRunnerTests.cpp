/*
 * Runs lists of loading steps on an Application and checks the progress they report and where a
 * run stops. Finish drives the task to its end: it returns true when all went through and false
 * when the run was cancelled, and it passes an error on.
 */
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "game/core/startup/EntryPointLoadRunner.h"

#include <gtest/gtest.h>

using namespace KV;

namespace
{

TEST(LoadRunner, MovesTheBarByWeight)
{
    Application application;
    std::vector<float> bar;
    const Progress progress = [&](float value) { bar.push_back(value); };
    std::vector<EntryPointLoadStep> steps{
        {[](Progress part) -> Task<> {
             part(0.5f);
             part(1.7f);
             return {};
         },
         1},
        {[](Progress) { return NextFrame(); }, 3},
    };
    EXPECT_TRUE(application.Finish(EntryPointLoadRunner::RunAsync(steps, progress, {})));
    // Weights 1 and 3 give the first step a quarter of the bar: 0.5 becomes 0.125, and 1.7 is cut
    // to 1 and becomes 0.25. The 0.25 comes again between the steps.
    EXPECT_EQ(bar, (std::vector<float>{0, 0.125f, 0.25f, 0.25f, 1}));

    bar.clear();
    EXPECT_TRUE(application.Finish(EntryPointLoadRunner::RunAsync(std::vector<EntryPointLoadStep>(), progress, {})));
    EXPECT_EQ(bar, std::vector<float>{1});
}

TEST(LoadRunner, EndsWithTheFirstStepThatFailsOrIsCancelled)
{
    enum class End
    {
        Step,
        Token,
        Error
    };
    for (const End end : {End::Step, End::Token, End::Error})
    {
        Application application;
        CancellationSource lifetime;
        int ran = 0;
        const std::vector<std::function<Task<>()>> steps{
            [&] {
                ran++;
                return Task<>();
            },
            [&]() -> Task<> {
                ran++;
                if (end == End::Error) throw InvalidOperationError("No level.");
                if (end == End::Step) throw Cancelled();
                // The step itself succeeds, but the token is cancelled by the time it ends, so the
                // third step may not start.
                lifetime.Cancel();
                return {};
            },
            [&] {
                ran++;
                return Task<>();
            },
        };
        const auto run = EntryPointLoadRunner::RunAsync(steps, {}, lifetime.GetToken());
        if (end == End::Error)
            EXPECT_THROW(application.Finish(run), InvalidOperationError);
        else
            EXPECT_FALSE(application.Finish(run));
        EXPECT_EQ(ran, 2);
    }
}

} // namespace
