/*
 * Checks what happens when handlers, subscriptions and the objects they concern end at awkward
 * moments, above all while an event is being raised. Subscriptions tie a handler to its event, and
 * dropping or resetting one takes the handler out. Errors either reach the caller or land in the
 * log, which LogCapture makes readable for the test. Ref is checked for its identity after its
 * object has ended.
 */
#include "engine/core/Errors.h"
#include "engine/core/Event.h"
#include "engine/core/Log.h"
#include "engine/core/Ref.h"

#include <gtest/gtest.h>
#include <memory>
#include <optional>
#include <string>

using namespace Engine;

namespace
{

TEST(Event, HandlersMayChangeTheEventWhileItIsRaised)
{
    auto event = std::make_unique<Event<std::string>>();
    std::string story;
    Subscription second, late;
    // Resetting second before its turn silences it in the round under way, while a handler added
    // during a round waits for the next. In the second round this handler replaces late, which
    // ends the older one before its turn, so "late" is never written.
    Subscription first = event->Subscribe([&](const std::string& text) {
        story += "first:" + text + " ";
        second.Reset();
        late = event->Subscribe([&](const std::string&) { story += "late "; });
    });
    second = event->Subscribe([&](const std::string&) { story += "second "; });
    Subscription third = event->Subscribe([&](const std::string&) { story += "third "; });

    event->Raise("a");
    EXPECT_EQ(story, "first:a third ");

    // Destroys the event in the middle of its own round. Raise has to notice this and stop, so the
    // handler behind it isn't called.
    Subscription last = event->Subscribe([&](const std::string&) { event.reset(); });
    Subscription never = event->Subscribe([&](const std::string&) { story += "never "; });
    story.clear();
    event->Raise("b");
    EXPECT_EQ(story, "first:b third ");
    EXPECT_EQ(event, nullptr);
}

TEST(Event, AnErrorReachesTheCallerOrTheLog)
{
    Event<> event;
    int told = 0;
    // Subscribed before good, so Raise, which stops at the first error, leaves told at 0.
    // RaiseEach logs the error in place of {0} and goes on to good.
    Subscription bad = event.Subscribe([] { throw InvalidOperationError("No money."); });
    Subscription good = event.Subscribe([&] { told++; });
    EXPECT_THROW(event.Raise(), InvalidOperationError);
    EXPECT_EQ(told, 0);

    LogCapture log;
    event.RaiseEach("Shop observer failed: {0}");
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(log.Contains("Shop observer failed: No money."));
}

TEST(Log, NamesAnObjectThatItsOwnErrorHasEnded)
{
    struct Speaker : Living
    {};

    const LogCapture log;
    auto speaker = std::make_unique<Speaker>();
    const int id = speaker->InstanceId();
    // The pointer is passed while the speaker lives, but the action ends it before throwing. The
    // id in the entry therefore has to be taken before the action runs.
    LogErrors(
        [&] {
            speaker.reset();
            throw InvalidOperationError("The stage is gone.");
        },
        speaker.get());
    ASSERT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(log.Entries()[0].Context, id);
}

TEST(Subscription, LogsWhatItsEndThrows)
{
    const LogCapture log;
    Subscription lock([] { throw InvalidOperationError("The key is bent."); });
    lock.Reset();
    EXPECT_FALSE(lock);
    EXPECT_TRUE(log.Contains("The key is bent."));
}

struct Named
{
    virtual ~Named() = default;
};

struct Tank : Living, Named
{};

TEST(Ref, OutlivesItsObjectAndKeepsItsIdentity)
{
    auto tank = std::make_unique<Tank>();
    const Ref<Tank> ref(*tank);
    // Named is a second base beside Living, with its own place inside a Tank, so the comparison
    // can't rest on the plain addresses of the two types.
    const Ref<Named> named = ref;
    EXPECT_TRUE(ref == named);
    EXPECT_TRUE(ref);

    // The unique_ptr still holds the tank here, so ref has to go by the object's end and not by
    // its release. IsEmpty stays false because ref did once name an object.
    Ownership::End(*tank);
    EXPECT_FALSE(ref);
    EXPECT_FALSE(ref.IsEmpty());
    EXPECT_THROW(ref->IsDestroyed(), ObjectDisposedError);

    tank = std::make_unique<Tank>();
    EXPECT_FALSE(ref == Ref<Tank>(*tank));
    EXPECT_TRUE(ref == named);
}

} // namespace
