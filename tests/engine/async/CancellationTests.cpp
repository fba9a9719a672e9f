/*
 * Checks what cancelling does to callbacks, waiting tasks, linked sources and timers. The callback
 * tests note what ran in a string or a flag and compare it after Cancel returns. Time moves only
 * when Frames is stepped, so the timer test knows exactly how much has passed.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "tests/engine/async/Frames.h"

#include <gtest/gtest.h>
#include <optional>

using namespace Engine;

namespace
{

TEST(Cancellation, RunsEverybodyInOrderAndThrowsTheFirstError)
{
    std::string story;
    Frames frames;
    CancellationSource source;
    const Token token = source.GetToken();
    const Subscription first = token.OnCancel([&] {
        story += "first ";
        throw InvalidDataError("First.");
    });
    Subscription removed = token.OnCancel([&] { story += "removed "; });
    // The closure is passed by value, so the coroutine keeps its own captures after this temporary
    // is gone.
    const Task<> task = [&story](this auto, Token token) -> Task<> {
        if (!co_await UnlessCancelled(Delay(5, token))) story += "wait ";
    }(token);
    const Subscription last = token.OnCancel([&] {
        story += "last ";
        throw InvalidOperationError("Last.");
    });
    removed.Reset();

    // Both first and last throw. Last still runs, and only the error of first comes out.
    EXPECT_THROW(source.Cancel(), InvalidDataError);
    EXPECT_EQ(story, "first wait last ");
    source.Cancel();
    // On a token already cancelled, the callback runs at once.
    const Subscription late = token.OnCancel([&] { story += "late"; });
    EXPECT_EQ(story, "first wait last late");
    EXPECT_THROW(token.ThrowIfCancelled(), Cancelled);
}

TEST(Cancellation, ASourceMayGoInsideItsOwnCancel)
{
    std::optional<CancellationSource> source(std::in_place);
    const Token token = source->GetToken();
    const Subscription first = token.OnCancel([&] { source.reset(); });
    bool isTold = false;
    const Subscription second = token.OnCancel([&] { isTold = true; });
    source->Cancel();
    // The first callback destroyed the source, yet the second was still told.
    EXPECT_TRUE(isTold && token.IsCancelled());
}

TEST(Cancellation, LinksEndWithTheSourceThatHoldsThem)
{
    CancellationSource battle, turn;
    CancellationSource shot = CancellationSource::Linked({battle.GetToken(), Token(), turn.GetToken()});
    CancellationSource left = CancellationSource::Linked({battle.GetToken()});
    const Token shotToken = shot.GetToken(), leftToken = left.GetToken();
    EXPECT_FALSE(shotToken == leftToken);
    left.Dispose();
    turn.Cancel();
    EXPECT_TRUE(shotToken.IsCancelled());
    battle.Cancel();
    // After Dispose neither the link nor its own Cancel reaches the token.
    left.Cancel();
    EXPECT_FALSE(leftToken.IsCancelled());
    EXPECT_TRUE(CancellationSource::Linked({Token(), turn.GetToken()}).IsCancelled());
    EXPECT_FALSE(Token().IsCancelled());
}

TEST(Cancellation, ComesByItselfAfterATime)
{
    Frames frames;
    CancellationSource source, disposed;
    source.CancelAfter(5);
    source.CancelAfter(0.2, Time::Unscaled);
    disposed.CancelAfter(0.1);
    // Scale 0 doesn't hold back unscaled time: two steps of 0.1 make up the 0.2.
    frames.clock.SetScale(0);
    disposed.Dispose();
    frames.Step();
    EXPECT_FALSE(source.IsCancelled());
    frames.Step();
    EXPECT_TRUE(source.IsCancelled());
    EXPECT_FALSE(disposed.IsCancelled());
}

} // namespace
