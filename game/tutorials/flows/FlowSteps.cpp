/*
 * Supplies the steps and the condition from which lesson graphs are built. Steps that change
 * controls apply an effect to the ids matching their pattern, hand the Subscription to the lesson
 * and end at once, so the effect outlives the step. The steps that wait keep their listeners or
 * cancellation themselves and drop them when they stop.
 */
#include "game/tutorials/flows/FlowSteps.h"

#include "engine/async/Combine.h"
#include "engine/async/Waits.h"
#include "game/tutorials/controls/Guidance.h"
#include "game/tutorials/flows/FSMFlowController.h"

#include <fmt/format.h>
#include <regex>

namespace KV
{

FSMFlowController& LessonAction::Lesson() const
{
    return *Owner().Get<FSMFlowController>();
}

std::string ControlsAction::GetFault() const
{
    try
    {
        // Built only to see whether it throws; the constant alone is tried.
        const std::regex pattern(Regexp.Constant);
        return {};
    }
    catch (const std::regex_error& error)
    {
        return fmt::format("The pattern \"{}\" can't be read: {}", Regexp.Constant, error.what());
    }
}

ControlsRegistry::Filter ControlsAction::Matching(From from) const
{
    // With match_continuous the match must begin at the first letter but may stop early: "Hangar"
    // finds "Hangar/Equip" either way, "Equip" only from Anywhere.
    const auto where =
        from == From::FirstLetter ? std::regex_constants::match_continuous : std::regex_constants::match_default;
    return [pattern = std::regex(Read(Regexp)), where](std::string_view id) {
        return std::regex_search(id.begin(), id.end(), pattern, where);
    };
}

void ShowControl::OnStart()
{
    const auto show = [](GenericControl& control) { return control.SetVisible(true); };
    Lesson().Keep(ControlsRegistry::Current().Apply(Matching(), show));
    End();
}

void HideControl::OnStart()
{
    const auto hide = [](GenericControl& control) { return control.SetVisible(false); };
    Lesson().Keep(ControlsRegistry::Current().Apply(Matching(), hide));
    End();
}

void HighlightControl::OnStart()
{
    const auto light = [settings = Settings](GenericControl& control) { return control.Highlight(settings); };
    const auto lock = [](GenericControl& control) { return control.Lock(); };
    auto& controls = ControlsRegistry::Current();
    Lesson().Keep(controls.Apply(Matching(), light));
    // Stricter than the light: the pattern "Equip" lights "Hangar/Equip" and locks it as well, so
    // a control that must stay usable has to match from its first letter. The lock goes to
    // HoldBack because CanGoOn looks there.
    if (LockEverythingElse) Lesson().HoldBack(controls.Apply(std::not_fn(Matching(From::FirstLetter)), lock));
    End();
}

void WaitForControlAction::OnStart()
{
    const auto listen = [this](GenericControl& control) {
        return control.ActionPerformed.Subscribe([this] { End(); });
    };
    // Tells CanGoOn which controls are a way on; without it the lesson would give up after a while
    // under a lock or fade.
    Lesson().SetAwaited(Matching());
    listeners = ControlsRegistry::Current().Apply(Matching(), listen);
}

void WaitForControlAction::OnStop(bool)
{
    // Cleared on either kind of stop, so the next step isn't judged by these controls.
    Lesson().SetAwaited({});
    listeners.Reset();
}

void ClearControlsGroups::OnStart()
{
    Lesson().ReleaseControls();
    End();
}

void ShowFadeScreen::OnStart()
{
    TutorialFadeScreen& screen = Lesson().ShowFade();
    if (!Read(WaitForTransition)) return End();
    // Kept as a member so that OnStop can drop it together with the wait that uses its token.
    waiting = std::make_unique<CancellationScope>();
    Forget(EndAfterAsync(Ref(screen), waiting->GetToken()), this);
}

Task<> ShowFadeScreen::EndAfterAsync(Ref<TutorialFadeScreen> screen, Token token)
{
    // A screen that is gone also ends the wait, which would otherwise have nothing left to end it.
    co_await WaitUntil([screen] { return !screen || screen->State() != ViewState::Showing; }, token);
    End();
}

void HideFadeScreen::OnStart()
{
    Lesson().HideFade();
    End();
}

void TrackTutorialStep::OnStart()
{
    tutorials->TrackTutorialStep(Read(StepName));
    End();
}

void StringFormatAction::OnStart()
{
    constexpr std::string_view placeholder = "{0}";
    const std::string& input = Read(InputString);
    std::string text = Format;
    // The search resumes behind the inserted text, so an input that itself holds "{0}" isn't
    // replaced again and again. With "{0}/{0}" and "ab", the first pass gives "ab/{0}", the next
    // search starts at 2, and the result is "ab/ab".
    for (std::size_t at = text.find(placeholder); at != std::string::npos;
         at = text.find(placeholder, at + input.size()))
        text.replace(at, placeholder.size(), input);
    Write(OutputString, std::move(text));
    End();
}

bool ControlIsActive::Check()
{
    // Find passes over hidden controls, so one that a lesson has hidden counts as not active.
    return ControlsRegistry::Current().Find(Read(Id)) != nullptr;
}

} // namespace KV
