/*
 * Drives the input system through a real Application: each test sends window events or queued
 * values, steps a frame and checks touches or the values that actions performed. The fixture's
 * Frame writes a bar into the story before it steps, and actions made with Add append their name
 * and value. The story therefore shows both the order of what happened and the frame it happened
 * in.
 */
#include "engine/host/Application.h"
#include "engine/input/Input.h"
#include "engine/input/InputAction.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

using namespace Engine;

namespace
{

using Kind = TouchEvent::Kind;

class InputTest : public testing::Test
{
protected:
    void Frame(std::initializer_list<WindowEvent> events = {})
    {
        for (const WindowEvent& event : events)
            application.Send(event);
        // Written before the step, so whatever the step performs stands behind the bar of its own
        // frame.
        story += "|";
        application.Step(0.02);
    }

    /// An enabled action that writes down what it performs.
    std::shared_ptr<InputAction> Add(std::string name, InputActionKind kind, std::vector<InputBinding> bindings)
    {
        auto action = std::make_shared<InputAction>();
        action->Kind = kind;
        action->Bindings = std::move(bindings);
        kept.push_back(action->Performed.Subscribe([this, name](const InputPerformed& performed) {
            story += fmt::format("{}({:g},{:g})", name, performed.Value.x, performed.Value.y);
        }));
        kept.push_back(action->Enable());
        return action;
    }

    // Members are constructed in this order, so the application exists before the next line asks
    // for the current input.
    Application application;
    Input& input = Input::Current();
    std::string story;
    // Declared last and so destroyed first: the callbacks write into story, which has to outlive
    // them.
    std::vector<Subscription> kept;
};

TEST_F(InputTest, ATapBetweenTwoFramesIsSeenInBoth)
{
    // Finger 7 presses, moves, lifts and presses again within one frame. The first step shows the
    // press at 10,20 already moved to 12,20, the lift shows in the second, and the new press at
    // 50,50 waits for the third.
    Frame({TouchEvent{Kind::Down, 7, 10, 20}, TouchEvent{Kind::Moved, 7, 12, 20}, TouchEvent{Kind::Up, 7, 13, 20},
           TouchEvent{Kind::Down, 7, 50, 50}});
    const Touch* touch = input.Screen().Primary();
    ASSERT_TRUE(touch);
    EXPECT_TRUE(touch->IsNew());
    EXPECT_EQ(touch->StartPosition, Vec2(10, 20));
    EXPECT_EQ(touch->Position, Vec2(12, 20));
    Frame();
    EXPECT_EQ(input.Screen().Primary()->Phase, TouchPhase::Ended);
    Frame();
    EXPECT_TRUE(input.Screen().Primary()->IsNew());
    EXPECT_EQ(input.Screen().Primary()->Position, Vec2(50, 50));
}

TEST_F(InputTest, TheFirstFingerDownIsPrimaryUntilItLifts)
{
    Frame({TouchEvent{Kind::Down, 1}, TouchEvent{Kind::Down, 2}});
    Frame({TouchEvent{Kind::Up, 1}});
    EXPECT_EQ(input.Screen().Primary()->Phase, TouchPhase::Ended);
    // Finger 1 comes back while finger 2 is still down and does not become primary again: there
    // are two touches but no primary. Once both have lifted, the next finger down is primary, here
    // finger 2.
    Frame({TouchEvent{Kind::Down, 1}});
    EXPECT_FALSE(input.Screen().Primary());
    EXPECT_EQ(input.Screen().Touches().size(), 2u);
    Frame({TouchEvent{Kind::Up, 1}, TouchEvent{Kind::Up, 2}});
    Frame({TouchEvent{Kind::Down, 2}});
    EXPECT_EQ(input.Screen().Primary()->Finger, 2);
}

TEST_F(InputTest, ActionsHearOfEveryQueuedValueInOrder)
{
    const auto aim = Add("Aim", InputActionKind::Value, {{"Aim", {}}});
    const auto hold = Add("Hold", InputActionKind::Value, {{"Hold", {}}});
    const auto fire = Add("Fire", InputActionKind::Release, {{"Hold", {}}});

    input.Send("Hold", 1);
    input.Send("Aim", Vec2(0.5f, 0));
    // Sending the same value twice performs twice; equal neighbours are not merged.
    input.Send("Aim", Vec2(0.5f, 0));
    Frame();
    input.Send("Aim", Vec2(0, 2));
    input.Send("Aim", Vec2(0));
    input.Send("Hold", 0);
    Frame();
    EXPECT_EQ(story, "|Hold(1,0)Aim(0.5,0)Aim(0.5,0)|Aim(0,2)Aim(0,0)Hold(0,0)Fire(0,0)");

    // A reset is silent, and what follows it is no release.
    story.clear();
    input.Send("Hold", 1);
    Frame();
    // This Aim is still queued when the reset comes and never reaches the story.
    input.Send("Aim", Vec2(1));
    input.ResetAll();
    input.Send("Hold", 0);
    Frame();
    EXPECT_EQ(story, "|Hold(1,0)|Hold(0,0)");
}

TEST_F(InputTest, AnActionPerformsNothingForWhatWasHeldBefore)
{
    const auto touch = std::make_shared<InputAction>();
    touch->Bindings = {{"Touch", {}}};
    Frame({TouchEvent{Kind::Down, 0}});
    // The finger is already down, but the action reads 0 until it is enabled, and then reads 1
    // without another frame.
    EXPECT_EQ(touch->Value(), 0);
    Subscription enabled = touch->Enable();
    EXPECT_EQ(touch->Value(), 1);

    // Added while the finger is held, so the first Up performs nothing. Only the press and lift
    // that follow count, which puts Lift behind the fourth bar.
    const auto lift = Add("Lift", InputActionKind::Release, {{"Touch", {}}});
    Frame({TouchEvent{Kind::Up, 0}});
    Frame({TouchEvent{Kind::Down, 0}});
    Frame({TouchEvent{Kind::Up, 0}});
    EXPECT_EQ(story, "||||Lift(0,0)");
}

TEST_F(InputTest, LosingTheFocusPerformsNothing)
{
    const auto fire = Add("Fire", InputActionKind::Release, {{"Touch", {}}});
    const auto move = Add("Move", InputActionKind::Value, {{"Key/W", {}}});
    Frame({TouchEvent{Kind::Down, 0}, KeyEvent{"W"}});
    // The value falls to 0 inside this call, yet neither Move(0,0) nor Fire is performed. The late
    // Moved and Up of the canceled touch stay silent too.
    application.SetFocus(false);
    EXPECT_EQ(move->Value(), 0);
    Frame();
    EXPECT_EQ(input.Screen().Primary()->Phase, TouchPhase::Canceled);
    application.SetFocus(true);
    Frame({TouchEvent{Kind::Moved, 0}, TouchEvent{Kind::Up, 0}});
    EXPECT_EQ(story, "|Move(1,0)||");
}

TEST_F(InputTest, KeysCountForWhatTheirBindingSays)
{
    const auto move =
        Add("Move", InputActionKind::Value, {{"Move", {}}, {"Key/W", Vec2(0, 1)}, {"Key/S", Vec2(0, -1)}});
    // The second W event changes nothing and adds no Move. With S held as well, (0,1) and (0,-1)
    // add up to (0,0), and letting go of W leaves (0,-1).
    Frame({KeyEvent{"W"}, KeyEvent{"W", true, true}});
    Frame({KeyEvent{"S"}});
    Frame({KeyEvent{"W", false}});
    EXPECT_EQ(story, "|Move(0,1)|Move(0,0)|Move(0,-1)");
}

} // namespace
