#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

TEST(Task, StartsAtOnceAndGoesOnInsideTheCallThatEndsItsWait)
{
    Clock clock;
    clock.SetStepped(true);
    FrameLoop loop;
    CompletionSource<std::string> source;
    std::string story;
    Task<int> task = [&story, answer = source.GetTask()](this auto) -> Task<int> {
        story += co_await answer;
        co_await NextFrame();
        story += "!";
        co_return 3;
    }();
    EXPECT_FALSE(task.IsDone());
    source.TrySetResult("a");
    EXPECT_EQ(story, "a");
    clock.BeginFrame(1);
    loop.Run(Phase::Update);
    EXPECT_EQ(story, "a!");
    EXPECT_EQ(task.Result(), 3);
}

} // namespace
