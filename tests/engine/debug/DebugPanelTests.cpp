/*
 * Drives the debug panel, its command-line script, the debug lock and the system dialogs through a
 * real Application. Options are registered on a DebugPage and then reached by path, by touches and
 * keys, or by a script in the settings. Sent events wait until a Step hands them out, first to the
 * dialogs, then to the panel and last to the game, so the tests send, step and then look at what
 * was heard. Current() belongs to the running application, so one must exist before it is called.
 */
#include "engine/async/Combine.h"
#include "engine/core/Errors.h"
#include "engine/core/Log.h"
#include "engine/debug/DebugLock.h"
#include "engine/debug/DebugPage.h"
#include "engine/debug/DebugPanel.h"
#include "engine/debug/SystemDialogs.h"
#include "engine/host/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointers.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

enum class Weather
{
    Calm,
    Storm
};
BOOST_DESCRIBE_ENUM(Weather, Calm, Storm)

struct Wind
{
    float Speed = 2;
    Weather Kind = Weather::Calm;
    std::vector<int> Gusts{1, 2};

    BOOST_DESCRIBE_CLASS(Wind, (), (Speed, Kind, Gusts), (), ())
};

TEST(DebugPanel, ReadsSetsAndRunsOptionsByTheirPath)
{
    Application application;
    DebugPanel& panel = DebugPanel::Current();
    Wind wind;
    int money = 5, level = 0;
    bool isNight = false;
    {
        DebugPage page("Game");
        page.Value("Inventory", "Money", [&] { return money; }, [&](int value) { money = value; });
        page.Value("Levels", "IsNight", [&] { return isNight; }, [&](bool value) { isNight = value; });
        // Without a setter the option can be read but not written.
        page.Value("Inventory", "IsRich", [&] { return money > 100; });
        page.Choice("Levels", "List", {"Meadow", "Harbour"}, [&] { return level; }, [&](int index) { level = index; });
        page.Action("Levels", "Fail", [] { throw Error("There is no level."); });
        page.Fields("Wind", wind);

        // Before is what the path reads at first, Text is what gets written, and After is what it
        // reads then. The two can differ in form: "true" is accepted and reads back as "True".
        const struct
        {
            std::string_view Path, Before, Text, After;
        } cases[] = {{"Inventory/Money", "5", "500", "500"},      {"Levels/List", "Meadow", "Harbour", "Harbour"},
                     {"Levels/IsNight", "False", "true", "True"}, {"Wind/Speed", "2.0", "3.5", "3.5"},
                     {"Wind/Kind", "Calm", "Storm", "Storm"},     {"Wind/Gusts", "[1,2]", "[3]", "[3]"}};

        for (const auto& [path, before, text, after] : cases)
        {
            EXPECT_EQ(panel.Read(path), before);
            // "?" fits none of these types, and a refused text must leave the old value in place,
            // which the second Read confirms.
            EXPECT_THROW(panel.Write(path, "?"), Error) << path;
            EXPECT_EQ(panel.Read(path), before);
            panel.Write(path, text);
            EXPECT_EQ(panel.Read(path), after);
        }
        // The first case left money at 500, and 500 > 100.
        EXPECT_EQ(panel.Read("Inventory/IsRich"), "True");
        EXPECT_THROW(panel.Write("Inventory/IsRich", "False"), InvalidOperationError);
        EXPECT_THROW(panel.Run("Levels/Fail"), Error);
    }
    // The options went away with their page at the end of the scope. The same call now fails
    // because the path is unknown, not because the action throws.
    EXPECT_THROW(panel.Run("Levels/Fail"), KeyNotFoundError);
}

TEST(DebugPanel, SetsAValueOncePerEditAndKeepsWhatItUsesFromTheGame)
{
    Application application({{"display", "offscreen"}});
    int events = 0;
    // Counts what the layers above let through to the game.
    const Subscription game = application.OnWindowEvent(WindowLayer::Game, [&](const WindowEvent&) {
        events++;
        return true;
    });
    std::vector<std::string> values;
    DebugPage page("Game");
    page.Value(
        "Player", "Name", [] { return std::string("Anna"); },
        [&](const std::string& value) { values.push_back(value); });

    const auto press = [&](const std::string& key) {
        application.Send(KeyEvent{.Key = key});
        application.Send(KeyEvent{.Key = key, .IsDown = false});
        // Events are handed out by a step, and the panel gets further frames to react before the
        // test goes on.
        for (int i = 0; i < 3; i++)
            application.Step(0.02);
    };
    const auto tap = [&](float x, float y) {
        application.Send(TouchEvent{.X = x, .Y = y});
        application.Send(TouchEvent{.What = TouchEvent::Kind::Up, .X = x, .Y = y});
        for (int i = 0; i < 3; i++)
            application.Step(0.02);
    };
    press("F1");
    EXPECT_TRUE(DebugPanel::Current().IsShown());
    events = 0;
    // Looks for the field by tapping downwards in steps of 10 until the setter has been called, so
    // the test doesn't depend on the exact place of the row. A tap that misses leaves values empty
    // and the search goes on.
    for (float y = 840; y > 790 && values.empty(); y -= 10) // below the category's header
    {
        tap(400, y);
        for (const char* letter : {"B", "e", "n"})
            application.Send(TextEvent{letter});
        press("Return");
    }
    // Three letters and Return make one call of the setter, with the whole text. The typed text
    // replaces "Anna" instead of being added to it.
    EXPECT_EQ(values, std::vector<std::string>{"Ben"});
    events = 0;
    tap(270, 100);
    // This tap lies outside the open panel, so both its down and its up reach the game.
    EXPECT_EQ(events, 2);
    press("F1");
    EXPECT_FALSE(DebugPanel::Current().IsShown());
}

TEST(DebugPanel, HearsOfAFingerUntilItLiftsWhereverThatIs)
{
    Application application({{"display", "offscreen"}});
    using enum TouchEvent::Kind;
    std::string heard;
    const Subscription game = application.OnWindowEvent(WindowLayer::Game, [&](const WindowEvent& event) {
        // std::get throws for any other kind of event, so this test may send touches only.
        const auto& touch = std::get<TouchEvent>(event);
        heard += touch.What == Down ? "down " : touch.What == Up ? "up " : touch.IsPressed ? "drag " : "hover ";
        return true;
    });
    const auto touch = [&](int finger, TouchEvent::Kind what, float y, bool isPressed) {
        application.Send(TouchEvent{what, finger, 300, y, isPressed});
        for (int i = 0; i < 2; i++)
            application.Step(0.02);
    };
    const auto draw = [&](int finger, float from, float to) {
        touch(finger, Down, from, true);
        touch(finger, Moved, to, true);
        touch(finger, Up, to, false);
    };
    DebugPage page("Game");
    int clicks = 0;
    page.Action("Player", "Jump", [&] { clicks++; });
    DebugPanel::Current().Show();
    // Lowers the touch by 5 until Jump is clicked. The loop subtracts once more after the hit, so
    // a click at 830 would leave button at 825, and the cases below use that height.
    float button = 845; // below the category's header
    for (; clicks == 0 && button > 700; button -= 5)
        draw(1, button, button);
    ASSERT_EQ(clicks, 1);

    constexpr float below = 100;

    const struct
    {
        const char* Name;
        std::function<void()> Play;
        std::string GameHears;
    } cases[] = {
        {"out of the panel", [&] { draw(1, button, below); }, ""},
        {"into the panel", [&] { draw(1, below, button); }, "down drag up "},
        {"out of the panel, beside a finger in the game",
         [&] {
             // Ownership is kept per finger. Finger 2 comes and goes on the panel's account while
             // finger 1 is down, and the game still gets all three events of finger 1 and none of
             // finger 2.
             touch(1, Down, below, true);
             draw(2, button, below);
             touch(1, Moved, button, true);
             touch(1, Up, button, false);
         },
         "down drag up "},
        {"a mouse that hovers",
         [&] {
             // A mouse that isn't pressed belongs to nobody, so the place of each move counts: the
             // one over the panel is kept from the game, the one below is heard.
             touch(TouchEvent::Mouse, Moved, button, false);
             touch(TouchEvent::Mouse, Moved, below, false);
         },
         "hover "},
    };

    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.Name);
        heard.clear();
        clicks = 0;
        test.Play();
        EXPECT_EQ(heard, test.GameHears);
        EXPECT_EQ(clicks, 0);
        // A plain tap must still click once after every case, which shows that no finger was left
        // behind as held.
        draw(1, button, button);
        EXPECT_EQ(clicks, 1);
    }
}

TEST(DebugPanel, IsOpenedByThreeTapsOfAFingerButNotOfAMouse)
{
    Application application;
    constexpr int thumb = 1;
    // The mouse goes first. Its three taps must leave the panel closed, and they mustn't count
    // towards the thumb's either, or the panel would be open before the thumb's third.
    for (const int finger : {TouchEvent::Mouse, thumb})
    {
        for (int i = 0; i < 3; i++)
        {
            // Asked before each tap, so the first two must not open the panel.
            EXPECT_FALSE(DebugPanel::Current().IsShown());
            application.Send(TouchEvent{.Finger = finger, .X = 10, .Y = 950});
            application.Send(TouchEvent{.What = TouchEvent::Kind::Up, .Finger = finger, .X = 10, .Y = 950});
            application.Step(0.1);
        }
        EXPECT_EQ(DebugPanel::Current().IsShown(), finger == thumb);
    }
}

TEST(DebugPanel, FollowsTheScriptOfTheCommandLine)
{
    // Steps are separated by semicolons and carried out in turn: a path with "=" writes a value
    // and a bare path runs an action, while wait, press, tap, show and quit are commands.
    Application application({{"run", "Player/Gold=7; wait 1; Player/Save; press Yes; tap 20 30.5; show Game; quit"}});
    std::string story;
    const Subscription game = application.OnWindowEvent(WindowLayer::Game, [&](const WindowEvent& event) {
        const auto& touch = std::get<TouchEvent>(event);
        // The script counts y from the top of the display, events count it from the bottom. "tap
        // 20 30.5" arrives with Y = height - 30.5, and subtracting that from the height gives 30.5
        // again.
        const float top = static_cast<float>(application.Display().Height());
        story += "touch " + ToText(touch.X) + " " + ToText(top - touch.Y) + ", ";
        return true;
    });
    // The page doesn't exist yet. The script has to wait for "Player/Gold" to appear instead of
    // dropping the step.
    application.Step(0.1);
    DebugPage page("Game");
    page.Value("Player", "Gold", [] { return 0; }, [&](int value) { story += "gold " + ToText(value) + ", "; });
    page.Action("Player", "Save", [&] { story += "saved, "; });
    for (int i = 0; i < 9; i++)
        application.Step(0.1);
    // Nine steps of 0.1 make 0.9 seconds, so "wait 1" still holds back the save. The next five go
    // past it.
    EXPECT_EQ(story, "gold 7, ");
    for (int i = 0; i < 5; i++)
        application.Step(0.1);
    EXPECT_EQ(story, "gold 7, saved, ");
    // The script has been held at "press Yes" until a dialog with such a button is shown.
    const Task<std::string> answer = SystemDialogs::Current().Show({.Buttons = {LocalizedString("@Texts/Yes")}});
    while (!application.IsOver())
        application.Step(0.1);
    EXPECT_EQ(answer.Result(), "Yes");
    // One tap is heard twice, as a down and an up at the same place.
    EXPECT_EQ(story, "gold 7, saved, touch 20 30.5, touch 20 30.5, ");
    EXPECT_TRUE(DebugPanel::Current().IsShown());
}

TEST(DebugPanel, CarriesOutTheLastStepOnce)
{
    Application application({{"run", "Player/Save"}});
    DebugPage page("Game");
    int saved = 0;
    page.Action("Player", "Save", [&] { saved++; });
    // Further frames after the script's end would show a last step that is repeated.
    for (int i = 0; i < 5; i++)
        application.Step(0.1);
    EXPECT_EQ(saved, 1);
}

TEST(DebugPanel, GoesOnWithTheScriptWhenAStepHasNothingToActOn)
{
    LogCapture log;
    Application application({{"run", "Player/Gems=1; press Pay; quit"}});
    const DebugPage page("Game");
    // Neither the option nor the button ever appears, so the script has to give up on both before
    // it reaches quit. The bound of 1000 steps, 100 seconds of the application's time, keeps a
    // script that hangs from hanging the test.
    for (int i = 0; i < 1000 && !application.IsOver(); i++)
        application.Step(0.1);
    EXPECT_TRUE(application.IsOver());
    EXPECT_TRUE(log.Contains("\"Player/Gems\" didn't appear.") && log.Contains("\"Pay\" didn't appear."));
}

TEST(DebugLock, OpensWithTheCodeAndShutsAfterThreeWrongOnes)
{
    Application application;
    EXPECT_FALSE(DebugLock("").CanTry());
    EXPECT_FALSE(DebugLock("").Try(""));
    DebugLock lock("4711");
    EXPECT_FALSE(lock.Try("1"));
    EXPECT_FALSE(lock.Try("2"));
    EXPECT_FALSE(lock.Try("3"));
    // After three wrong codes even the right one is refused. A minute later on the application's
    // clock the same code opens the lock.
    EXPECT_FALSE(lock.Try("4711"));
    application.Step(60);
    EXPECT_TRUE(lock.Try("4711"));
}

TEST(SystemDialogs, ShowOneAtATimeAndKeepTheGameFromInput)
{
    Application application;
    SystemDialogs& dialogs = SystemDialogs::Current();
    int events = 0;
    const Subscription game = application.OnWindowEvent(WindowLayer::Game, [&](const WindowEvent&) {
        events++;
        return true;
    });
    const auto dialog = [](std::string title, double seconds = 0) {
        return SystemDialog{.Title = LocalizedString("Texts", title),
                            .Buttons = {LocalizedString("@Texts/Yes"), LocalizedString("@Texts/No")},
                            .Seconds = seconds};
    };
    CancellationSource impatient;
    // All three are asked for at once, but the second and third wait for their turn.
    const Task<std::string> first = dialogs.Show(dialog("First")),
                            second = dialogs.Show(dialog("Second"), impatient.GetToken()),
                            third = dialogs.Show(dialog("Third", 5));
    application.Send(TouchEvent());
    // Longer than the third dialog's 5 seconds, which mustn't run out while it is still waiting to
    // be shown.
    application.Step(10);
    EXPECT_EQ(events, 0);
    // No button has this text, so the press is refused and the first dialog stays.
    EXPECT_FALSE(dialogs.Press("Perhaps"));
    EXPECT_TRUE(dialogs.Press("No"));
    EXPECT_EQ(first.Result(), "No");
    EXPECT_EQ(dialogs.Shown()->Title.Entry, "Second");
    // Cancelling the token ends the dialog that is on show and makes room for the third, whose 5
    // seconds begin now: after 4.9 it is still open, after another 0.1 it is done.
    impatient.Cancel();
    EXPECT_TRUE(second.IsCancelled());
    application.Step(4.9);
    EXPECT_FALSE(third.IsDone());
    application.Step(0.1);
    EXPECT_EQ(third.Result(), "");
    EXPECT_FALSE(dialogs.Shown());
    // With no dialog left, the game hears touches again, and this is the first one it counts.
    application.Send(TouchEvent());
    application.Step(0.1);
    EXPECT_EQ(events, 1);
}

TEST(SystemDialogs, TakeTheFingerAndTheKeysFromTheGame)
{
    Application application;
    const Input& input = Input::Current();
    application.Send(TouchEvent());
    application.Send(KeyEvent{"W"});
    application.Step(0.02);
    ASSERT_TRUE(input.Screen().Primary()->IsHeld());
    const Task<std::string> answer = SystemDialogs::Current().Show({.Buttons = {LocalizedString("@Texts/Yes")}});
    // Both lifts come while the dialog keeps events from the game. Input must release the finger
    // and the key all the same, or they would stay held after the dialog has closed.
    application.Send(TouchEvent{.What = TouchEvent::Kind::Up});
    application.Send(KeyEvent{.Key = "W", .IsDown = false});
    application.Step(0.02);
    EXPECT_EQ(input.Read("Key/W"), Vec2(0));
    SystemDialogs::Current().Press("Yes");
    application.Step(0.02);
    EXPECT_FALSE(input.Screen().Primary());
    // The next touch has to count as a new one, not as the old finger going on.
    application.Send(TouchEvent());
    application.Step(0.02);
    EXPECT_TRUE(input.Screen().Primary() && input.Screen().Primary()->IsNew());
}

TEST(SystemDialogs, AreAnsweredWithOneTap)
{
    Application application({{"display", "offscreen"}});
    int finger = TouchEvent::Mouse;
    const auto touch = [&](TouchEvent::Kind what, float y) {
        application.Send(TouchEvent{.What = what, .Finger = finger, .X = 270, .Y = y});
        application.Step(0.02);
        application.Step(0.02);
    };
    const auto tap = [&](float y) {
        touch(TouchEvent::Kind::Down, y);
        touch(TouchEvent::Kind::Up, y);
    };
    const auto show = [](double seconds = 0) {
        return SystemDialogs::Current().Show({.Buttons = {LocalizedString("@Texts/Yes")}, .Seconds = seconds});
    };
    const Task<std::string> searched = show();
    // Searches downwards from 590 for the button. The height is lowered before the tap, so button
    // ends at exactly the height that answered the dialog.
    float button = 600;
    while (!searched.IsDone() && button > 300)
        tap(button -= 10);
    ASSERT_TRUE(searched.IsDone());

    // Also by a finger that was down while the last one closed by itself.
    finger = 1;
    // Runs once without a banner and once with one; the button must answer at the same height in
    // both rounds.
    for (const float banner : {0, 50})
    {
        if (banner > 0) SystemDialogs::Current().ShowBanner({}, [banner] { return banner; });
        const Task<std::string> timed = show(0.1);
        // Goes down away from the button and is still down when the 0.1 seconds are over. Its lift
        // comes after the dialog has closed, and the next dialog must still be answered by the
        // first tap.
        touch(TouchEvent::Kind::Down, 10);
        application.Step(0.1);
        ASSERT_TRUE(timed.IsDone());
        touch(TouchEvent::Kind::Up, 10);
        const Task<std::string> next = show();
        application.Step(0.02);
        tap(button);
        EXPECT_TRUE(next.IsDone()) << banner;
    }
}

/// So that nobody who taps on there buys what lies below. A mouse passes over them without a word.
TEST(SystemDialogs, TellTheScreenBelowOfFingersOnly)
{
    for (const auto& [event, isTouch] :
         {std::pair(TouchEvent{.What = TouchEvent::Kind::Moved, .IsPressed = false}, false),
          std::pair(TouchEvent{.What = TouchEvent::Kind::Down}, true),
          std::pair(TouchEvent{.What = TouchEvent::Kind::Up}, true)})
    {
        // A new application for every case, so that no pointer of the last one is still known.
        Application application;
        const Task<std::string> answer = SystemDialogs::Current().Show({});
        application.Send(event);
        application.Step(0.02);
        EXPECT_EQ(Pointers::Current().RowAt(nullptr).has_value(), isTouch);
    }
}

TEST(SystemDialogs, AreDrawnWhateverTheirOwnersAndTextsAre)
{
    Application application({{"display", "offscreen"}});
    const LogCapture log;
    SystemDialogs::Current().ShowBanner({}, []() -> float { throw InvalidOperationError("There is no banner."); });
    for (int i = 0; i < 2; i++)
        application.Step(0.02);
    // The banner's function throws in each of the two frames. Each failure is logged once and the
    // frame goes on.
    EXPECT_EQ(log.Entries().size(), 2u);

    // Otherwise the step below would log a third failure, and the count couldn't show that the
    // dialog without a translated text logs nothing.
    SystemDialogs::Current().HideBanner();
    const Task<std::string> untranslated = SystemDialogs::Current().Show({.Buttons = {LocalizedString()}});
    application.Step(0.02);
    EXPECT_EQ(log.Entries().size(), 2u);
    EXPECT_TRUE(SystemDialogs::Current().Press(""));
}

TEST(SystemDialogs, EndWithTheProgramWhateverTheirWaitersDoThen)
{
    Application application;
    const auto own = std::make_shared<CancellationSource>();
    // The lambda takes itself by value, so the coroutine holds its own copy of the capture. The
    // closure is a temporary that is gone after this statement, while the task waits on.
    const Task<> waiter = [own](this auto) -> Task<> {
        const auto answer = co_await Settle(SystemDialogs::Current().Show({}, own->GetToken()));
        // Cancels the token of the very dialog that is just being ended, which must neither fail
        // nor keep the waiter from finishing.
        if (answer.IsCancelled()) own->Cancel();
    }();
    application.Quit();
    application.Step(0.02);
    EXPECT_TRUE(waiter.IsDone());
}

} // namespace
