/*
 * Drives a progress bar through requests made of segments and checks the order of their callbacks.
 * Each segment reports its share while it fills and calls back when it is over, and all of it goes
 * into one text under the name of its request. Time moves in steps of a quarter second, so the
 * expected texts can be worked out by hand.
 */
#include "engine/host/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "game/hud/widgets/ProgressFillAnimation.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace KV;

namespace
{

class ProgressFill : public testing::Test
{
protected:
    using Request = std::shared_ptr<ProgressFillAnimationRequest>;

    Request Make(std::string name, std::vector<float> portions, Token token = {})
    {
        std::vector<ProgressFillAnimationSegment> segments;
        for (const float portion : portions)
            segments.push_back({portion, [this, name](float share) { heard += fmt::format("{}{:.2g} ", name, share); },
                                true, [this, name] { heard += name + "! "; }});
        return std::make_shared<ProgressFillAnimationRequest>(std::move(segments), std::move(token));
    }

    std::string After(int steps)
    {
        for (int i = 0; i < steps; i++)
            application.Step(0.25);
        return std::exchange(heard, "");
    }

    Application application;
    ProgressFillAnimation& bar = Scenes::Current().Active().Create("Bar").Add<ProgressFillAnimation>();
    std::string heard;
};

TEST_F(ProgressFill, FillsHoldsAndGoesOn)
{
    Clock::Current().SetScale(0); // the battle stands still
    const Request request = Make("a", {0.5f, 0});
    // A request that hasn't been played counts as done; its completion opens with Play. The second
    // Play below changes nothing, as the single a0 shows.
    EXPECT_TRUE(request->Completion().IsDone());
    request->Play(bar);
    request->Play(bar);
    EXPECT_EQ(After(0), "a0 ");
    // A portion of 0.5 takes half a second, so two steps bring it to 0.5 and to 1.
    EXPECT_EQ(After(2), "a0.5 a1 ");
    // The full bar is held for a step before its segment ends. The next portion is 0, so it goes
    // to 1 at once without a report of 0, and is then held in turn.
    EXPECT_EQ(After(1), "a! a1 ");
    EXPECT_FALSE(request->Completion().IsDone());
    EXPECT_EQ(After(1), "a! ");
    EXPECT_TRUE(request->Completion().IsDone());
}

TEST_F(ProgressFill, EndsAtOnceWithWhoeverWantsItNoMore)
{
    CancellationSource source;
    // The last entry leaves the bar disabled, and the check after the loop relies on that.
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"its maker", [&] { source.Cancel(); }},
        {"a newer request", [&] { Make("new", {})->Play(bar); }},
        {"the bar", [&] { bar.SetEnabled(false); }},
    };
    for (const auto& [who, end] : ends)
    {
        SCOPED_TRACE(who);
        // The first round cancels the source, so each round needs a fresh one. The lambda above
        // refers to the variable and so sees the new source.
        source = CancellationSource();
        const Request request = Make("a", {1, 1}, source.GetToken());
        request->Play(bar);
        After(1);
        end();
        EXPECT_TRUE(request->Completion().IsCancelled());
        EXPECT_EQ(After(9), "");
    }
    // On a disabled bar a request ends at once, counts as done and not as cancelled, and calls
    // nothing back.
    const Request late = Make("late", {1});
    late->Play(bar);
    EXPECT_TRUE(late->Completion().IsDone() && !late->Completion().IsCancelled());
    EXPECT_EQ(After(9), "");
}

} // namespace
