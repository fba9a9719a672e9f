/*
 * Sends touches to the controls of a battle and writes down, as a story of words, which actions
 * and clicks come of them. The fixture lays a button over the controls and subscribes to it and to
 * the actions; Do performs one step, lets a frame pass and then looks whether the player drives.
 * The test runs a table of step lists and compares the story of each with the expected one.
 */
#include "engine/data/Assets.h"
#include "engine/host/Application.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/RectTransform.h"
#include "game/battle/input/AimDragScreenControl.h"
#include "game/battle/input/PlayerInputsProvider.h"
#include "game/rehearsal/RehearsalStage.h"
#include "game/rehearsal/Stroke.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace KV;

namespace
{

// Places are fractions of the screen, used both as anchors of the button and as places of touches.
// Beside is only 0.02 and 0.01 away from Shop, near enough to count as the same button.
constexpr Vec2 Free{0.6f, 0.3f}, Aside{0.7f, 0.4f}, Shop{0.8f, 0.8f}, Beside{0.82f, 0.81f}, Forward{0.13f, 0.22f};

// The order matters: Do casts the values up to Cancel straight to TouchEvent::Kind, and tells the
// groups apart by comparing with Cancel and LookBack.
enum class Act
{
    Down,
    Slide,
    Up,
    Cancel,
    LookAway,
    LookBack,
    SwitchOff, // the surface on which fingers aim
    SwitchOn
};

struct Step
{
    Act What;
    // Steps without a place, such as Cancel, carry an empty one.
    Vec2 Place;
    int Finger = 0;
};

/// The controls of a battle, and a button like those that lie over them.
class TouchTests : public testing::Test
{
protected:
    TouchTests()
    {
        SceneObject& shop = screen->GetScene().Create("Shop", *screen);
        Image& image = shop.Add<Image>();
        image.Element().SetAnchors(Shop, Shop);
        image.Element().SetSize({200, 200});
        handlers[0] = shop.Add<Button>().Clicked.Subscribe([this] { Tell("click"); });
        // An Aim event with a zero value is no drag, so it stays out of the story.
        handlers[1] = actions->Get("Aim").Performed.Subscribe([this](const InputPerformed& drag) {
            if (drag.Value != Vec2()) Tell("drag");
        });
        handlers[2] = actions->Get("Fire").Performed.Subscribe([this](const InputPerformed&) { Tell("fire"); });
        provider->SetActive(true);
        application.Step(0.02);
    }

    void Tell(const std::string& word)
    {
        // A word is added only if it isn't the last one already. Two slides in a row thus tell one
        // "drag", while "drag stop drag" would keep both.
        if (!story.ends_with(word + " ")) story += word + " ";
    }

    void Do(const Step& step)
    {
        auto& surface = *screen->GetInChildren<AimDragScreenControl>(Inactive::Include);
        if (step.What <= Act::Cancel)
            SendTouch(static_cast<TouchEvent::Kind>(step.What), step.Place, step.Finger);
        else if (step.What <= Act::LookBack)
            application.SetFocus(step.What == Act::LookBack);
        else
            surface.SetEnabled(step.What == Act::SwitchOn);
        application.Step(0.02);
        // Driving has no event here, so it is polled after the frame and told only when it
        // changes. In a step that also raises an action, "drive" or "stop" therefore comes after
        // that action's word.
        const bool drives = provider->Move() != Vec2();
        if (drives != std::exchange(wasDriving, drives)) Tell(drives ? "drive" : "stop");
    }

    Application application;
    RehearsalStage stage;
    // The provider and the handlers must share this one object, or the handlers would listen to
    // actions that nobody drives.
    std::shared_ptr<InputActions> actions = Assets::Current().Load<InputActions>("Configs/Input");
    std::shared_ptr<PlayerInputsProvider> provider = std::make_shared<PlayerInputsProvider>(*actions);
    Ref<SceneObject> screen = Instantiate(Assets::Current().Load<SceneObject>("UI/Battle/Controls"));
    Subscription handlers[3];
    std::string story;
    // Unlike the story, this isn't reset between cases, so a case that presses a drive button must
    // also release it.
    bool wasDriving = false;
};

TEST_F(TouchTests, BecomeActionsAndClicks)
{
    using enum Act;

    // The cases run in this order on one fixture, and what one leaves behind meets the next. Those
    // that begin with "and the next" depend on it: they show that a touch taken away or
    // interrupted before doesn't spoil a later one.
    const struct
    {
        const char* What;
        std::vector<Step> Steps;
        // Each word is followed by a space. Off the button, the slide to Free only begins a
        // stroke, and the slide to Aside is the first to tell "drag"; that is why a touch taken
        // away right after the slide to Free leaves an empty story.
        const char* Story;
    } cases[] = {
        {"a stroke", {{Down, Free}, {Slide, Aside}, {Slide, Free}, {Up, Free}}, "drag fire "},
        {"a finger that rests", {{Down, Free}, {Up, Free}}, "fire "},
        {"one that the system takes", {{Down, Free}, {Slide, Aside}, {Slide, Free}, {Cancel}}, "drag "},
        {"from free screen over the button", {{Down, Free}, {Slide, Aside}, {Slide, Shop}, {Up, Shop}}, "drag fire "},

        {"a tap on the button", {{Down, Shop}, {Up, Shop}}, "click "},
        {"one that trembles", {{Down, Shop}, {Slide, Beside}, {Up, Beside}}, "click "},
        {"off the button", {{Down, Shop}, {Slide, Free}, {Slide, Aside}, {Up, Aside}}, "drag fire "},
        {"off the button and back", {{Down, Shop}, {Slide, Free}, {Slide, Shop}, {Up, Shop}}, "drag fire "},
        {"the system takes it on the button", {{Down, Shop}, {Cancel}}, ""},
        {"the system takes it beside the button", {{Down, Shop}, {Slide, Free}, {Cancel}}, ""},
        {"and the next tap clicks again", {{Down, Shop}, {Up, Shop}}, "click "},

        {"a drive button", {{Down, Forward}, {Up, Forward}}, "drive stop "},
        {"off a drive button", {{Down, Forward}, {Slide, Free}, {Slide, Aside}, {Up, Aside}}, "drive stop "},
        {"the system takes it on a drive button", {{Down, Forward}, {Cancel}}, "drive stop "},
        {"a thumb that aims, and one that drives",
         {{Down, Free}, {Down, Forward, 1}, {Slide, Aside}, {Slide, Free}, {Up, Forward, 1}, {Up, Free}},
         "drive drag stop fire "},
        {"a thumb that drives, and one that comes too late to aim",
         {{Down, Forward}, {Down, Free, 1}, {Slide, Aside, 1}, {Slide, Free, 1}, {Up, Free, 1}, {Up, Forward}},
         "drive stop "},

        {"away and back with the finger down",
         {{Down, Free}, {Slide, Aside}, {LookAway}, {LookBack}, {Slide, Free}, {Slide, Aside}, {Up, Aside}},
         ""},
        {"the same on the button", {{Down, Shop}, {LookAway}, {LookBack}, {Slide, Beside}, {Up, Shop}}, ""},
        {"the same beside the button",
         {{Down, Shop}, {Slide, Free}, {LookAway}, {LookBack}, {Slide, Aside}, {Slide, Shop}, {Up, Shop}},
         ""},
        {"and the next tap clicks still", {{Down, Shop}, {Up, Shop}}, "click "},
        {"the same on a drive button", {{Down, Forward}, {LookAway}, {LookBack}, {Up, Forward}}, "drive stop "},
        {"down while the player is away",
         {{LookAway}, {Down, Free}, {Slide, Aside}, {LookBack}, {Slide, Free}, {Slide, Aside}, {Up, Aside}},
         ""},

        {"off and on with the finger down",
         {{Down, Free}, {SwitchOff}, {SwitchOn}, {Slide, Aside}, {Slide, Free}, {Up, Free}},
         ""},
        {"and the next stroke aims", {{Down, Free}, {Slide, Aside}, {Slide, Free}, {Up, Free}}, "drag fire "},
    };

    for (const auto& [what, steps, expected] : cases)
    {
        story.clear();
        for (const Step& step : steps)
            Do(step);
        // This doesn't stop the test, so the remaining cases still run and report under their own
        // names.
        EXPECT_EQ(story, expected) << what;
    }
}

} // namespace
