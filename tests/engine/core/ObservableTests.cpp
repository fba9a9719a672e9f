/*
 * Checks observables and what is built on them: derived values, collections, commands, counted
 * locks and the typeless view for code that doesn't know the value type. A change travels from Set
 * to the handlers in order of subscription, and equal values are held back. Copies and read-only
 * views share the state of their source, so a change through one is seen through the others.
 * Several tests end the source from within a handler or while a subscription to it is still held.
 */
#include "engine/core/Command.h"
#include "engine/core/CountedLock.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/core/Observable.h"
#include "engine/core/ObservableCollection.h"

#include <gtest/gtest.h>
#include <limits>
#include <optional>
#include <string>

using namespace Engine;

namespace
{

TEST(Observable, NotifiesWhenItsValueDiffersAndAlwaysTheFirstTime)
{
    // Starts without a value, so even the first 0 is news. The second 0 is not, and the 3 stored
    // silently makes Set(3) no change, so only Notify tells it. Clear tells "none" once, after
    // which 0 counts as new again.
    Observable<int> level;
    std::string story;
    const Subscription subscription =
        level.Subscribe([&](int value) { story += std::to_string(value) + " "; }, [&] { story += "none "; });

    level.Set(0);
    level.Set(0);
    level.Set(2);
    level.SetSilently(3);
    level.Set(3);
    level.Notify();
    level.Clear();
    level.Clear();
    level.Set(0);
    EXPECT_EQ(story, "0 2 3 none 0 ");

    // NaN is unequal to itself, so a plain comparison would see a change here each time.
    Observable<float> broken(std::numeric_limits<float>::quiet_NaN());
    const Subscription never = broken.Subscribe([] { FAIL(); });
    broken.Set(std::numeric_limits<float>::quiet_NaN());
}

TEST(Observable, HandlersSeeThePresentValueAndMayDropTheVariable)
{
    auto owner = std::make_unique<Observable<std::string>>("a");
    std::string story;
    const Subscription first = owner->Subscribe([&](const std::string& value) {
        // The inner Set tells both handlers "c" before the outer round goes on. That round then
        // passes on the present value instead of the outdated "b", so the second handler hears "c"
        // twice.
        if (value == "b") owner->Set("c");
        // Ends the variable during its own round. The second handler still has to hear "gone", so
        // the value must outlive its owner for that long.
        if (value == "gone") owner.reset();
    });
    const Subscription second = owner->Subscribe([&](const std::string& value) { story += value + " "; });
    owner->Set("b");
    EXPECT_EQ(story, "c c ");
    owner->Set("gone");
    EXPECT_EQ(story, "c c gone ");
}

TEST(Observable, TellsTheRestWhenAskedTo)
{
    const LogCapture log;
    Observable<int> level(1);
    int heard = 0;
    const Subscription broken = level.Subscribe([] { throw Error("No room."); });
    const Subscription sound = level.Subscribe([&](int value) { heard += value; });

    // Set stops at the first error, so the second handler hears nothing. SetEach logs the error
    // and goes on; its repetition with an equal value tells nobody, hence one log entry and a sum
    // of 3.
    EXPECT_THROW(level.Set(2), Error);
    EXPECT_EQ(heard, 0);
    level.SetEach("A display failed: {0}", 3);
    level.SetEach("A display failed: {0}", 3);
    EXPECT_EQ(heard, 3);
    ASSERT_EQ(log.Entries().size(), 1u);
    EXPECT_EQ(log.Entries()[0].Text, "A display failed: No room.");
}

TEST(Observable, DerivedValuesFollowTheirSources)
{
    Observable<int> health(50), maximum;
    // The result has a value only while both sources have one. Whole-number division gives 100 *
    // 50 / 200 = 25 and also 25 for 51, so that change stops here and isn't passed on.
    std::optional<ReadOnly<std::string>> text =
        Map(Combine([](int now, int most) { return 100 * now / most; }, health, maximum),
            [](int percents) { return std::to_string(percents) + "%"; });
    int changes = 0;
    const Subscription subscription = text->Subscribe([&] { changes++; }, [&] { changes += 10; });

    EXPECT_FALSE(text->HasValue());
    maximum.Set(200);
    EXPECT_EQ(text->Value(), "25%");
    health.Set(51); // the same per cent
    EXPECT_EQ(changes, 1);
    maximum.Clear();
    EXPECT_EQ(changes, 11);

    // Once the derived value is gone, its sources no longer reach the handler, though the
    // subscription is still held.
    text.reset();
    maximum.Set(100);
    EXPECT_EQ(changes, 11);
}

// The virtual price shows that the collection keeps the objects themselves: an Offer cut down to
// an Item would report 1.
struct Item : Living
{
    virtual int Price() const { return 1; }
};

struct Offer : Item
{
    int Price() const override { return 2; }
};

TEST(ObservableCollection, ReportsEachChangeOnce)
{
    ObservableCollection<Item> items;
    // A view and not a copy, so the loop in the handler sees the items as they are after each
    // change.
    const ReadOnlyCollection<Item> offered = items;
    std::string story;
    const Subscription subscription = offered.Subscribe([&] {
        for (const auto& item : offered)
            story += std::to_string(item->Price());
        story += " ";
    });

    const auto offer = std::make_shared<Offer>();
    // Adding gives "1", inserting in front "21", and Replace reports its three items once as
    // "212". Remove takes out only the first match, leaving "12". A failed Remove and clearing an
    // empty collection report nothing.
    items.Add(std::make_shared<Item>());
    items.Insert(0, offer);
    items.Replace({offer, std::make_shared<Item>(), offer});
    EXPECT_TRUE(items.Remove(offer));
    EXPECT_FALSE(items.Remove(std::make_shared<Item>()));
    items.Clear();
    items.Clear();
    EXPECT_EQ(story, "1 21 212 12  ");
}

TEST(Command, IsExecutedOnlyWhileItCanBe)
{
    Observable<bool> allowed(false);
    // Uses the given observable itself, so a later change of allowed opens or closes the command.
    Command<int> pick(allowed);
    Command<int> offered = pick;
    int sum = 0;
    const Subscription subscription = pick.Subscribe([&](int value) { sum += value; });

    offered.Execute(1);
    allowed.Set(true);
    offered.Execute(2);
    // Closing the copy also closes pick, and allowed shows it, as all three share one state. Only
    // the 2 got through.
    offered.CanExecute().Set(false);
    pick.Execute(4);
    EXPECT_EQ(sum, 2);
    EXPECT_FALSE(allowed.Value());
}

TEST(CountedLock, HoldsUntilTheLastPartyLetsGo)
{
    auto lock = std::make_unique<CountedLock>();
    const ReadOnly<bool> isHeld = lock->IsHeld();
    const LogCapture log;
    // Throws at each change of the lock. Neither Acquire nor the release may pass that on, or the
    // count would no longer match the parties.
    const Subscription broken = isHeld.Subscribe([] { throw Error("A display is broken."); });
    Subscription first = lock->Acquire(), second = lock->Acquire();
    first.Reset();
    EXPECT_TRUE(isHeld.Value());
    // The lock ends while second still holds it. The shared state has to live on, so that the last
    // release can still turn isHeld to false.
    lock.reset();
    second.Reset();
    EXPECT_FALSE(isHeld.Value());
}

TEST(CountedLock, MayEndWhileItIsTaken)
{
    auto lock = std::make_unique<CountedLock>();
    const ReadOnly<bool> isHeld = lock->IsHeld();
    // Runs inside Acquire, as soon as the lock is taken, and destroys it there. Acquire still has
    // to return a subscription whose end releases the hold.
    const Subscription leaving = isHeld.Subscribe([&] { lock.reset(); });
    Subscription held = lock->Acquire();
    EXPECT_TRUE(isHeld.Value());
    held.Reset();
    EXPECT_FALSE(isHeld.Value());
}

TEST(Bindable, ServesThoseWhoKnowNoTypes)
{
    Observable<int> count(1);
    // Values pass as untyped pointers, so both sides must agree on the exact type. ValueType is
    // compared first because the casts below can't be checked.
    const std::shared_ptr<AnyVariable> any = count.Any();
    ASSERT_EQ(any->ValueType(), typeid(int));
    int told = 0;
    const Subscription subscription = any->Follow([&] { told += *static_cast<const int*>(any->Find()); });
    const int three = 3;
    // Takes the same path as a typed Set: count changes and its followers are told.
    any->Assign(&three);
    EXPECT_EQ(count.Value(), 3);
    EXPECT_EQ(told, 3);

    const auto item = std::make_shared<Offer>();
    const Observable<std::shared_ptr<Item>> selected(item);
    // A variable that holds a shared object gives it out as such; one with a plain number has none
    // to give.
    EXPECT_EQ(selected.Any()->Object(), item);
    EXPECT_EQ(any->Object(), nullptr);

    const Command<std::string> say;
    const std::shared_ptr<AnyEvent> event = say.Any();
    std::string heard;
    // The pointer must be cast to the command's exact argument type, here std::string. The text is
    // copied, since the pointer belongs to whoever raises the event.
    const Subscription ear = event->Follow([&](const void* text) { heard = *static_cast<const std::string*>(text); });
    const std::string hello = "hello";
    event->Raise(&hello);
    EXPECT_EQ(heard, hello);
}

} // namespace
