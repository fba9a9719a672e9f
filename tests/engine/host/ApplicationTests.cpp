/*
 * Pins down what the rest of the engine may rely on in an Application: the order within a frame,
 * the lifetime of shared objects, the way of window events through the layers, and how the program
 * pauses, quits and runs. Most tests append words to a string and compare the whole story, so a
 * step that is missing, repeated or out of place shows at once. Time moves by the Step calls,
 * except where Run follows the real clock.
 */
#include "engine/async/Combine.h"
#include "engine/async/CompletionSource.h"
#include "engine/async/Waits.h"
#include "engine/core/Errors.h"
#include "engine/host/Application.h"
#include "engine/inject/Builder.h"

#include <gtest/gtest.h>
#include <string>
#include <unistd.h>

using namespace Engine;

namespace
{

// Tells when each interface is called, so that the calls can be placed between the steps of the
// frame.
class Chronicle : public IStartable,
                  public IFixedTickable,
                  public ITickable,
                  public ILateTickable,
                  public IPostLateTickable
{
public:
    explicit Chronicle(std::string& story) : story(story) {}

    void Start() override { story += "Start "; }

    void FixedTick() override { story += "FixedTick "; }

    void Tick() override { story += "Tick "; }

    void LateTick() override { story += "LateTick "; }

    void PostLateTick() override { story += "PostLateTick "; }

private:
    std::string& story;
};

TEST(Application, RunsAFrameInTheOrderThatEverybodyReliesOn)
{
    // The index is cast to FrameStep, and to Phase for the list below, so both lists must keep the
    // order of their enums.
    constexpr std::array stepNames{"WindowEvents", "Input",   "FixedStart", "FixedUpdate", "Physics",
                                   "FixedEnd",     "Update",  "LateUpdate", "Cameras",     "Particles",
                                   "Layout",       "Destroy", "Draw"};
    constexpr std::array phaseNames{"Initialization", "EarlyUpdate",    "FixedUpdate", "PreUpdate", "Update",
                                    "PreLateUpdate",  "PostLateUpdate", "AfterLayout", "EndOfFrame"};
    Application application;
    std::string story;
    // std::ref is needed because Chronicle keeps a reference and has to write into this very
    // string.
    application.Services().CreateChild([&](Builder& builder) { builder.Add<Chronicle>().With(std::ref(story)); });
    std::vector<Subscription> steps;
    for (std::size_t i = 0; i < stepNames.size(); i++)
        steps.push_back(application.On(static_cast<FrameStep>(i),
                                       [&story, name = stepNames[i]] { story += name + std::string(" "); }));
    // The name and phase are captured by value and the lambda is copied into the coroutine, so
    // both outlive the turn of the loop that made them.
    for (std::size_t i = 0; i < phaseNames.size(); i++)
        Forget([&story, name = phaseNames[i], phase = static_cast<Phase>(i)](this auto) -> Task<> {
            co_await Reach(phase);
            story += "[" + std::string(name) + "] ";
        }());

    // A step of just one fixed delta makes the fixed part of the frame run once.
    application.Step(Clock::Current().FixedDelta());
    EXPECT_EQ(story, "WindowEvents [Initialization] Input [EarlyUpdate] "
                     "FixedStart Start FixedTick FixedUpdate [FixedUpdate] Physics FixedEnd [PreUpdate] "
                     "Update Tick [Update] [PreLateUpdate] LateUpdate LateTick Cameras Particles PostLateTick "
                     "[PostLateUpdate] Layout Destroy [AfterLayout] Draw [EndOfFrame] ");
}

TEST(Application, SharedObjectsGoNewestFirst)
{
    // Static because the member functions of a local class can't use the automatic variables
    // around it.
    static std::string story;
    story.clear();

    struct Ground
    {
        ~Ground() { story += "ground "; }
    };

    struct Physics
    {
        // Physics asks for Ground while it is being made, so Ground is finished first and must go
        // last: its reference stays valid in the destructor.
        Ground& ground = Application::Current().Shared<Ground>();

        ~Physics() { story += "physics "; }
    };

    // The second run shows that a new application makes its own objects and ends them in the same
    // order.
    for (int run = 0; run < 2; run++)
    {
        Application application;
        EXPECT_EQ(&application.Shared<Physics>().ground, &application.Shared<Ground>());
    }
    EXPECT_EQ(story, "physics ground physics ground ");
}

TEST(Application, KeepsNothingThatATaskAsksForOnItsWayOut)
{
    struct Ground : Living
    {
        CompletionSource<> Gone;
    };

    const int living = Living::Count();
    {
        Application application;
        Forget([](this auto) -> Task<> {
            // Nobody completes Gone, so the task can get past this only while the application goes
            // down. It then asks for Ground again, and the count of living objects shows whether
            // anything stayed behind.
            co_await UnlessCancelled(Application::Current().Shared<Ground>().Gone.GetTask());
            Application::Current().Shared<Ground>();
        }());
    }
    EXPECT_EQ(Living::Count(), living);
}

TEST(Application, TheFirstLayerThatKeepsAWindowEventIsTheLastToHearOfIt)
{
    Application application;
    std::string story;
    const auto hear = [&](const char* name, bool keepsText) {
        return [&story, name, keepsText](const WindowEvent& event) {
            story += name;
            return keepsText && std::holds_alternative<TextEvent>(event);
        };
    };
    const Subscription game = application.OnWindowEvent(WindowLayer::Game, hear("game ", true));
    const Subscription panel = application.OnWindowEvent(WindowLayer::DebugPanel, hear("panel ", true));
    const Subscription dialogs = application.OnWindowEvent(WindowLayer::Dialogs, hear("dialogs ", false));

    application.Send(TextEvent{"a"});
    application.Send(KeyEvent{"A"});
    // Send only puts the events in a queue; the handlers hear of them in the next step.
    EXPECT_EQ(story, "");
    application.Step(0.1);
    // The panel keeps the text, so the game misses it. Nobody keeps the key, so it goes through
    // all three layers.
    EXPECT_EQ(story, "dialogs panel dialogs panel game ");
}

TEST(Application, EndsInOrderUnlessAHandlerRefuses)
{
    Application application;
    std::string story;
    bool isBusy = true;
    const Subscription request =
        application.QuitRequested.Subscribe([&](QuitRequest& quit) { quit.IsRefused = isBusy; });
    const Subscription focus =
        application.FocusChanged.Subscribe([&](bool hasFocus) { story += hasFocus ? "back " : "unfocused "; });
    const Subscription pause =
        application.PauseChanged.Subscribe([&](bool isPaused) { story += isPaused ? "pause " : "go "; });
    const Subscription quitting = application.Quitting.Subscribe([&] { story += "quitting "; });

    const double before = Clock::Current().Now();
    application.SimulateAbsence(3600);
    EXPECT_EQ(story, "unfocused pause go back ");
    // An hour away moves the real time on but not the game's time.
    EXPECT_EQ(Clock::Current().Now(), before);
    EXPECT_EQ(Clock::Current().Realtime(), 3600);

    story.clear();
    application.Quit();
    // The request is put to the handlers during the step, and the refusal lets the application go
    // on.
    application.Step(0.1);
    EXPECT_FALSE(application.IsOver());
    isBusy = false;
    application.Quit();
    EXPECT_EQ(story, "");
    application.Step(0.1);
    EXPECT_EQ(story, "unfocused quitting ");
    EXPECT_TRUE(application.IsOver());
}

Task<int> Flight(Token token)
{
    co_await Delay(2, token);
    co_return 7;
}

TEST(Application, StepsUntilATaskHasEndedAndNamesOneThatHangs)
{
    Application application;
    EXPECT_EQ(application.Finish(Flight({})), 7);
    // Delay(2) ends with the first step that reaches 2 seconds, so the clock may stand slightly
    // past it.
    EXPECT_NEAR(Clock::Current().Now(), 2, 0.02);

    const Task<> hanging = [](this auto) -> Task<> { co_await Delay(1000); }();
    try
    {
        application.Finish(hanging);
        FAIL();
    }
    catch (const InvalidOperationError& error)
    {
        // Finish gives up long before the 1000 seconds are over, and its message names the source
        // file the task comes from.
        EXPECT_TRUE(error.Sentence().contains("ApplicationTests.cpp")) << error.Sentence();
    }
}

TEST(Application, RunsInRealTimeUntilTheSecondsAreOver)
{
    Application application({{"seconds", "0.2"}});
    application.TargetFrameRate = 100;
    double longest = 0;
    const Subscription step = application.On(FrameStep::Update, [&] {
        if (Clock::Current().Frame() == 3) usleep(500'000); // a slow frame makes the game slower, not its steps larger
        longest = std::max(longest, Clock::Current().Delta());
    });
    EXPECT_EQ(application.Run(), 0);
    EXPECT_GE(Clock::Current().Frame(), 3);
    // The frame that slept for half a second still counts as no more than about a third of one.
    EXPECT_LE(longest, 0.3334);
}

TEST(Application, DrawsTheSameRandomNumbersForASeed)
{
    const auto draw = [](Settings settings) {
        // Random::Current() lives as long as this application, which is why the call after all of
        // them are gone throws.
        const Application application(std::move(settings));
        return Random::Current().Bits();
    };
    // Without a seed the numbers are still the same in every run, and "7" gives those of
    // Random(7).
    EXPECT_EQ(draw({}), draw({}));
    EXPECT_EQ(draw({{"seed", "7"}}), Random(7).Bits());
    EXPECT_THROW(Random::Current(), InvalidOperationError);
}

} // namespace
