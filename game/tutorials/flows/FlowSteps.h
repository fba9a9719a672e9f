#pragma once

#include "engine/scene/FlowStep.h"
#include "game/common/CancellationScope.h"
#include "game/tutorials/TutorialController.h"
#include "game/tutorials/controls/ControlsRegistry.h"
#include "game/tutorials/controls/GenericControl.h"

namespace KV
{

class FSMFlowController;
class TutorialFadeScreen;

/// What the graphs of lessons can do. Most of it ends at once, and what it has done holds until ClearControlsGroups, or
/// until the lesson ends.
class LessonAction : public FlowAction
{
protected:
    FSMFlowController& Lesson() const;

private:
    BOOST_DESCRIBE_CLASS(LessonAction, (FlowAction), (), (), ())
};

/// Does something to all controls whose ids match a pattern, as soon as they are there.
class ControlsAction : public LessonAction
{
public:
    /// Empty when the pattern can be read.
    std::string GetFault() const;

protected:
    enum class From
    {
        Anywhere,
        FirstLetter
    };

    ControlsRegistry::Filter Matching(From from = From::Anywhere) const;

private:
    FlowValue<std::string> Regexp;

    BOOST_DESCRIBE_CLASS(ControlsAction, (LessonAction), (), (), (Regexp))
};

class ShowControl : public ControlsAction
{
    void OnStart() override;

    BOOST_DESCRIBE_CLASS(ShowControl, (ControlsAction), (), (), ())
};

class HideControl : public ControlsAction
{
    void OnStart() override;

    BOOST_DESCRIBE_CLASS(HideControl, (ControlsAction), (), (), ())
};

class HighlightControl : public ControlsAction
{
    void OnStart() override;

    bool LockEverythingElse = true;
    HighlightSettings Settings;

    BOOST_DESCRIBE_CLASS(HighlightControl, (ControlsAction), (), (), (LockEverythingElse, Settings))
};

/// Ends when the player has used one of them.
class WaitForControlAction : public ControlsAction
{
    void OnStart() override;
    void OnStop(bool interrupted) override;

    Subscription listeners;

    BOOST_DESCRIBE_CLASS(WaitForControlAction, (ControlsAction), (), (), ())
};

class ClearControlsGroups : public LessonAction
{
    void OnStart() override;

    BOOST_DESCRIBE_CLASS(ClearControlsGroups, (LessonAction), (), (), ())
};

class ShowFadeScreen : public LessonAction
{
    void OnStart() override;

    void OnStop(bool) override { waiting.reset(); }

    Task<> EndAfterAsync(Ref<TutorialFadeScreen> screen, Token token);

    FlowValue<bool> WaitForTransition;
    std::unique_ptr<CancellationScope> waiting;

    BOOST_DESCRIBE_CLASS(ShowFadeScreen, (LessonAction), (), (), (WaitForTransition))
};

/// The fade goes at once, so there is nothing to wait for.
class HideFadeScreen : public LessonAction
{
    void OnStart() override;

    FlowValue<bool> WaitForTransition;

    BOOST_DESCRIBE_CLASS(HideFadeScreen, (LessonAction), (), (), (WaitForTransition))
};

/// For analytics.
class TrackTutorialStep : public LessonAction
{
public:
    void Construct(TutorialController& tutorials) { this->tutorials = &tutorials; }

private:
    void OnStart() override;

    FlowValue<std::string> StepName;
    TutorialController* tutorials = nullptr;

    BOOST_DESCRIBE_CLASS(TrackTutorialStep, (LessonAction), (), (), (StepName))
};

/// Puts a text in the place of each "{0}" of the format.
class StringFormatAction : public LessonAction
{
    void OnStart() override;

    FlowValue<std::string> InputString, OutputString;
    std::string Format;

    BOOST_DESCRIBE_CLASS(StringFormatAction, (LessonAction), (), (), (InputString, OutputString, Format))
};

/// Holds while the player can see and use a control of that id.
class ControlIsActive : public FlowCondition
{
    bool Check() override;

    FlowValue<std::string> Id;

    BOOST_DESCRIBE_CLASS(ControlIsActive, (FlowCondition), (), (), (Id))
};

} // namespace KV
